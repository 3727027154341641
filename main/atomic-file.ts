import { mkdir, open, readFile, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

const ownersOnly = 0o600

/** For the program's own files: the folder is made when missing, and only the owner may read the file. */
export async function writeFileAtomically(
  path: string,
  content: string | Uint8Array,
  temporary = `${path}.tmp`,
): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  await replaceFile(path, content, temporary, ownersOnly)
}

/**
 * Writes beside the file, flushes to disk and renames. After a crash, a power cut or a full disk the file therefore
 * holds either the old or the new content.
 */
export async function replaceFile(
  path: string,
  content: string | Uint8Array,
  temporary: string,
  mode?: number,
): Promise<void> {
  try {
    const file = await open(temporary, 'w', mode)
    try {
      await file.writeFile(content)
      await file.sync()
    } finally {
      await file.close()
    }
    await whenFree(() => rename(temporary, path))
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {})
    throw error
  }
  await flushFolder(dirname(path))
}

export const readWhenFree = (path: string): Promise<Buffer> => whenFree(() => readFile(path))
/** If there is no such file, that is no failure. */
export const removeWhenFree = (path: string): Promise<void> => whenFree(() => rm(path, { force: true }))

const heldByOthers = ['EPERM', 'EACCES', 'EBUSY']

/** On Windows a virus scanner may hold a file for a moment, so this tries again for a second or so. */
async function whenFree<Result>(act: () => Promise<Result>): Promise<Result> {
  for (let pause = 10; ; pause *= 2) {
    try {
      return await act()
    } catch (error) {
      if (pause > 640 || !heldByOthers.includes(String((error as NodeJS.ErrnoException).code))) throw error
      await sleep(pause)
    }
  }
}

/** A power cut can undo the renaming unless the folder is flushed, too. Windows neither needs nor allows this. */
async function flushFolder(path: string): Promise<void> {
  if (process.platform === 'win32') return
  const folder = await open(path, 'r')
  try {
    await folder.sync()
  } finally {
    await folder.close()
  }
}
