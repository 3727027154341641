import { app } from 'electron'
import { isAbsolute, join, relative } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

const interfaceFolder = join(__dirname, '../renderer')

/** Where the interface comes from: the development server if there is one, else the program's own files. */
export function interfaceAddress(): string {
  const developmentPage = app.isPackaged ? undefined : process.env.POS_PAGE_URL
  return developmentPage || pathToFileURL(join(interfaceFolder, 'index.html')).href
}

/**
 * The window's page can use the bridge, and so read the remembered password. No other page may ever take its place: of
 * the program's own files only the start page, and from a development server whatever it serves.
 */
export function mayNavigate(address: string, home: string): boolean {
  try {
    if (!home.startsWith('file:')) return new URL(address).origin === new URL(home).origin
    return relative(fileURLToPath(home), fileURLToPath(address)) === ''
  } catch {
    return false
  }
}

/**
 * Of all local files the page may load only the program's own. A picture in somebody's text may name any other file, or
 * a network share, to which Windows would sign in by itself.
 */
export function mayLoad(address: string, folder = interfaceFolder): boolean {
  if (!address.startsWith('file:')) return true
  try {
    const path = relative(folder, fileURLToPath(address))
    return !isAbsolute(path) && !path.startsWith('..')
  } catch {
    return false
  }
}
