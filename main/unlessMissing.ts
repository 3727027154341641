/** Catches the failure to read what isn't there, and no other: `await readFile(path).catch(unlessMissing)`. */
export function unlessMissing(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT') throw error
}
