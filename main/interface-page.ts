import { app } from 'electron'
import { join, relative } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

/** Where the interface comes from: the development server where one is named, else the program's own files. */
export function interfaceAddress(): string {
  const developmentPage = app.isPackaged ? undefined : process.env.POS_PAGE_URL
  return developmentPage || pathToFileURL(join(__dirname, '../renderer/index.html')).href
}

/**
 * The window's page holds the bridge, the remembered password included, so no other page may ever take its place:
 * from the program's own files only the start page itself, from a development server whatever it serves.
 */
export function mayNavigate(address: string, home: string): boolean {
  try {
    if (!home.startsWith('file:')) return new URL(address).origin === new URL(home).origin
    return relative(fileURLToPath(home), fileURLToPath(address)) === ''
  } catch {
    return false
  }
}
