import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const names = ['chromium', 'google-chrome', 'google-chrome-stable']

/**
 * CHROMIUM_PATH, else the first one on PATH. Ubuntu's own, also called chromium-browser, is a snap: it sees no temporary
 * files, and so neither the program nor its data.
 */
export function findChromium() {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(folder => folder !== '/snap/bin')
  return process.env.CHROMIUM_PATH || folders.flatMap(folder => names.map(name => join(folder, name))).find(existsSync)
}
