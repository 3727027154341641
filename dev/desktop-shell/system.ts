import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { Clipboard, Shell } from 'electron'
import { BrowserWindow } from './browser-window'

const open = (target: string) => promisify(execFile)('xdg-open', [target])

export const shell = {
  openExternal: async address => void (await open(address)),
  openPath: path =>
    open(path).then(
      () => '',
      (error: Error) => error.message,
    ),
} satisfies Pick<Shell, 'openExternal' | 'openPath'>

export const clipboard = {
  async writeText(text) {
    await BrowserWindow.getAllWindows()[0]?.webContents.run(text => navigator.clipboard.writeText(text), text)
  },
} satisfies Pick<Clipboard, 'writeText'>
