import { readPersistedAuth } from '../../core/persisted-auth'

/** By house and lock: ends when the last save that was begun has ended. */
const lastSaves = new Map<string, Promise<unknown>>()

/**
 * Reads a record and writes it back whole. Saves with the same lock do so one after the other, also from a screen that
 * was left: at the same time, one would undo what the other has changed.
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
    // Another house may have signed in meanwhile, and has settings of its own.
    if (readPersistedAuth().token !== token) throw new Error('登录已变更，本次未保存')
    return write(stored)
  })
  const end = saving.catch(() => {})
  lastSaves.set(key, end)
  return saving
}
