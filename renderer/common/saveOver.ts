import { actOrFind } from './carryOut'

const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** What was changed in a form since it was filled. */
function changedFields<Fields extends object>(form: Fields, filled: Partial<Fields>): Partial<Fields> {
  const names = Object.keys(form) as (keyof Fields)[]
  return Object.fromEntries(
    names.filter(name => !same(form[name], filled[name])).map(name => [name, form[name]]),
  ) as Partial<Fields>
}

/**
 * The same for a save. What is written once counts as changed until the form is filled again, also when it is put back:
 * without an answer nobody knows which of the two the record holds.
 */
export function changesToWrite<Fields extends object>(form: Fields, filled: Partial<Fields>): Partial<Fields> {
  const changes = changedFields(form, filled)
  for (const name in changes) delete filled[name]
  return changes
}

/**
 * Lays what was edited over the record as it is now: others may have changed the rest since it was loaded here. Without
 * an answer the record tells whether it was written. Answers with the record as it was written.
 */
export async function saveOver<Fields extends object>(
  edits: Partial<Fields> | ((record: Fields) => Partial<Fields>),
  { read, write }: { read: () => Promise<Fields>; write: (record: Fields) => Promise<unknown> },
): Promise<Fields> {
  const current = await read()
  const edited = typeof edits === 'function' ? edits(current) : edits
  const record = { ...current, ...edited }
  await actOrFind<unknown>(
    () => write(record),
    async () => {
      const stored = await read()
      return Object.keys(changedFields(stored, { ...stored, ...edited })).length === 0 || undefined
    },
  )
  return record
}
