import { actOrFind } from './actOrFind'
import { inTurn } from './inTurn'

/** What was edited, over the record as it is now. */
export type Edits<Fields> = (now: Partial<Fields>) => Partial<Fields>

/** Whatever is ticked in a form: the order says nothing. */
const isIdList = (value: unknown): value is number[] => Array.isArray(value) && value.every(Number.isInteger)
const content = (value: unknown) => JSON.stringify(isIdList(value) ? value.toSorted() : value)

const changedFields = <Fields extends object>(form: Fields, filled: Partial<Fields>) =>
  (Object.keys(form) as (keyof Fields)[]).filter(name => content(form[name]) !== content(filled[name]))

/** Others may have ticked and unticked ids of the same list. */
function mergeIds(now: number[], shown: number[], ticked: number[]): number[] {
  const kept = now.filter(id => ticked.includes(id) || !shown.includes(id))
  return [...new Set([...kept, ...ticked.filter(id => !shown.includes(id))])]
}

/**
 * What a save must write of a form that was filled so. Fields that mean something only `together` are written as they
 * are shown as soon as one of them was edited: 60 % must not become ¥60.
 *
 * All that it gives is taken out of `filled`: what is written once counts as changed until the form is filled again,
 * also when it is put back. Without an answer nobody knows which of the two the record holds.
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
 * Lays what was edited over the record as it is now: others may have changed the rest since it was loaded here. Without
 * an answer the record tells whether it was written. Answers with the record as it was written.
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
