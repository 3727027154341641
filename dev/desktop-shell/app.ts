import { createHash } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { mkdirSync, readFileSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import type { App } from 'electron'

type Covered =
  | ('requestSingleInstanceLock' | 'whenReady' | 'quit' | 'isPackaged' | 'setAppUserModelId')
  | ('getAppPath' | 'getPath' | 'getVersion')

/** Every window whose browser still runs. */
export const openWindows = new Set<{ close(): void; isDestroyed(): boolean }>()

const [, , programPath = '.', ...switches] = process.argv
const appPath = resolve(programPath)
const { productName, version, main } = JSON.parse(readFileSync(join(appPath, 'package.json'), 'utf8'))

/** The module with which the program starts. */
export const mainModule = join(appPath, main)
/** Chromium gets these switches, as it does inside Electron. */
export const chromiumSwitches = switches.filter(text => text.startsWith('--') && !text.startsWith('--user-data-dir'))

const userDataSwitch = switches.find(text => text.startsWith('--user-data-dir='))?.slice('--user-data-dir='.length)
const settingsFolder = process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
const userData = userDataSwitch ? resolve(userDataSwitch) : join(settingsFolder, productName)
const folders: Record<string, string> = {
  userData,
  downloads: process.env.XDG_DOWNLOAD_DIR || join(homedir(), 'Downloads'),
}

const events = new EventEmitter()
let quitting = false

export const app = Object.assign(events, {
  isPackaged: process.env.ELECTRON_FORCE_IS_PACKAGED === 'true',
  whenReady: () => Promise.resolve(),
  setAppUserModelId: () => {},
  /** Only takes effect before the first window opens. */
  commandLine: { appendSwitch: (name: string) => void chromiumSwitches.push(`--${name}`) },
  getAppPath: () => appPath,
  getVersion: () => version,
  getPath(name) {
    const folder = folders[name]
    if (!folder) throw new Error(`The stand-in for Electron knows no folder '${name}'.`)
    mkdirSync(folder, { recursive: true })
    return folder
  },

  /** The lock is a socket without a file, which ends with its process, however that ends. */
  requestSingleInstanceLock() {
    const lock = '\0' + createHash('sha256').update(userData).digest('hex')
    const server = createServer(secondStart => {
      secondStart.destroy()
      events.emit('second-instance', {}, [], '')
    })
    server.on('error', () => {})
    const first = server.listen(lock).unref().listening
    // The connection is all that the first program needs to know.
    if (!first) connect(lock).on('error', () => {})
    return first
  },

  /** A window that refuses to close keeps the program running. */
  quit() {
    for (const window of openWindows) window.close()
    quitting = [...openWindows].every(window => window.isDestroyed())
    if (quitting && openWindows.size === 0) process.exit()
  },
} satisfies Pick<App, Covered> & { commandLine: Pick<App['commandLine'], 'appendSwitch'> })

export function forgetWindow(window: { close(): void; isDestroyed(): boolean }): void {
  openWindows.delete(window)
  if (openWindows.size > 0) return
  if (quitting) process.exit()
  events.emit('window-all-closed')
}
