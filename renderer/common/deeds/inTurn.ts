import { readPersistedAuth } from '../../core/persisted-auth'

/** By the house and what they write of it. */
const last = new Map<string, Promise<unknown>>()

/**
 * Reads a record and writes it back whole. Each begins when the one before of the same name has ended, whichever screen
 * that was left on: at the same time, one of them would undo the other. Nobody waits for a save of something else.
 */
export function inTurn<Stored, Result>(
  of: string,
  read: () => Promise<Stored>,
  write: (stored: Stored) => Promise<Result>,
): Promise<Result> {
  const { token, siteId } = readPersistedAuth()
  const record = `${siteId} ${of}`
  const saving = (last.get(record) ?? Promise.resolve()).then(async () => {
    const stored = await read()
    // Another house may have signed in meanwhile, and has settings of its own.
    if (readPersistedAuth().token !== token) throw new Error('登录已变更，本次未保存')
    return write(stored)
  })
  last.set(
    record,
    saving.catch(() => {}),
  )
  return saving
}
