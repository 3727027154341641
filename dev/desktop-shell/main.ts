// Runs the program's host as Electron would, with an installed Chromium for its windows.
import { createRequire, Module } from 'node:module'
import { join } from 'node:path'
import type { Menu } from 'electron'
import { app, mainModule } from './app'
import { BrowserWindow } from './browser-window'
import { dialog } from './dialog'
import { ipcMain } from './ipc-main'
import { net } from './net'
import { safeStorage } from './safe-storage'
import { screen } from './screen'
import { clipboard, shell } from './system'

const electron = {
  app,
  BrowserWindow,
  clipboard,
  dialog,
  ipcMain,
  net,
  safeStorage,
  screen,
  shell,
  Menu: { setApplicationMenu: () => {} } satisfies Pick<typeof Menu, 'setApplicationMenu'>,
}

// Properties that Electron adds to the host's process.
Object.defineProperties(process, {
  resourcesPath: { value: join(app.getAppPath(), 'resources') },
  versions: { value: { ...process.versions, electron: createRequire(__filename)('electron/package.json').version } },
})
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => app.quit())

const loader = Module as unknown as { _load(name: string, ...rest: unknown[]): unknown }
const load = loader._load
loader._load = (name, ...rest) => (name === 'electron' ? electron : load(name, ...rest))

createRequire(mainModule)(mainModule)
