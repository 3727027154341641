import { actOrFind } from './actOrFind'
import { inTurn } from './inTurn'

/** Returns the fields to write, given the record as it is now. */
export type Edits<Fields> = (now: Partial<Fields>) => Partial<Fields>

/** Ids that are ticked in a form. Their order means nothing. */
const isIdList = (value: unknown): value is number[] => Array.isArray(value) && value.every(Number.isInteger)
const content = (value: unknown) => JSON.stringify(isIdList(value) ? value.toSorted() : value)

const changedFields = <Fields extends object>(form: Fields, filled: Partial<Fields>) =>
  (Object.keys(form) as (keyof Fields)[]).filter(name => content(form[name]) !== content(filled[name]))

/** Applies the ticks that were set and removed here. Others may have changed those of other ids meanwhile. */
function mergeIds(now: number[], shown: number[], ticked: number[]): number[] {
  const kept = now.filter(id => ticked.includes(id) || !shown.includes(id))
  return [...new Set([...kept, ...ticked.filter(id => !shown.includes(id))])]
}

/**
 * Returns what was edited in a form since it was filled. Fields that mean something only `together` are written
 * together as soon as one of them was edited: 60 % must not become ¥60.
 *
 * The edited fields are deleted from `filled`. Each further save therefore writes them again until the form is filled
 * anew, even if they were changed back: when no answer came, nobody knows which value the record holds.
 */
export function takeChanges<Fields extends object>(
  form: Fields,
  filled: Partial<Fields>,
  together: readonly (readonly (keyof Fields)[])[] = [],
): Edits<Fields> {
  const changed = changedFields(form, filled)
  const names = new Set([...changed, ...together.filter(group => group.some(name => changed.includes(name))).flat()])
  const changes = [...names].map(name => ({ name, shown: filled[name], typed: form[name] }))
  for (const name of names) delete filled[name]
  return now => {
    const written = changes.map(({ name, shown, typed }) => {
      const current = now[name]
      const areTicked = isIdList(current) && isIdList(shown) && isIdList(typed)
      return [name, areTicked ? mergeIds(current, shown, typed) : typed]
    })
    return Object.fromEntries(written) as Partial<Fields>
  }
}

interface StoredRecord<Fields> {
  /** Names the record: saves with the same lock wait for each other. */
  lock: string
  read: () => Promise<Fields>
  write: (record: Fields) => Promise<unknown>
}

/**
 * Writes a whole record, but changes only what was edited here: others may have changed the rest since it was read.
 * When no answer came, the record is read to see whether it was written. Returns the record as written.
 */
export const saveOver = <Fields extends object>(
  edits: (now: Fields) => Partial<Fields>,
  { lock, read, write }: StoredRecord<Fields>,
): Promise<Fields> =>
  inTurn(lock, read, async current => {
    const edited = edits(current)
    const record = { ...current, ...edited }
    await actOrFind<unknown>(
      () => write(record),
      async () => {
        const stored = await read()
        return changedFields(stored, { ...stored, ...edited }).length === 0 || undefined
      },
    )
    return record
  })
