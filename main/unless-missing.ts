/** Passes over a file that doesn't exist, and no other failure: `await readFile(path).catch(unlessMissing)`. */
export function unlessMissing(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT') throw error
}
