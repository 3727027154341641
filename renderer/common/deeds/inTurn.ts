import { readPersistedAuth } from '../../core/persistedAuth'

/** The newest save for each site and lock. Its promise settles when that save has ended. */
const lastSaves = new Map<string, Promise<unknown>>()

/**
 * Reads a record and writes it back whole. Saves with the same lock run one after the other, even if their screen was
 * left: at the same time, one would undo what the other has changed.
 */
export function inTurn<Stored, Result>(
  lock: string,
  read: () => Promise<Stored>,
  write: (stored: Stored) => Promise<Result>,
): Promise<Result> {
  const { token, siteId } = readPersistedAuth()
  const key = `${siteId} ${lock}`
  const saving = (lastSaves.get(key) ?? Promise.resolve()).then(async () => {
    const stored = await read()
    // Another site may have signed in meanwhile, which has settings of its own.
    if (readPersistedAuth().token !== token) throw new Error('登录已变更，本次未保存')
    return write(stored)
  })
  const end = saving.catch(() => {})
  lastSaves.set(key, end)
  return saving
}
