import { repeatableWrite } from './actOrFind'
import { inTurn } from './inTurn'
import { isAsTyped } from './isAsTyped'
import { takeChanges } from './saveOver'

interface Records<Body> {
  /** Saves with the same lock wait for each other: those of one record, or of all where one changes its neighbours. */
  lock: string
  /** By id, what is stored now. Of a long list it is enough to read the record itself, or one like what was typed. */
  read: (typed: Body) => Promise<Map<number, Body>>
  add: (body: Body) => Promise<unknown>
  edit: (id: number, body: Body) => Promise<unknown>
  /** Fields that mean something only with each other, such as a figure and its unit. */
  together?: readonly (readonly (keyof Body)[])[]
}

/**
 * For one dialog that adds to a list, with id 0, or edits a record of it. An edit changes nothing but what was edited
 * here: others may have changed the rest since the list was read.
 *
 * When no answer came, a record that holds what was typed is taken for the one that was written. A new one may then be a
 * twin from before, which does as well: nobody needs the same price or level twice.
 */
export function recordWriter<Body extends object>(
  id: number,
  filled: Partial<Body>,
  { lock, read, add, edit, together }: Records<Body>,
) {
  const write = repeatableWrite()
  return (typed: Body): Promise<unknown> =>
    inTurn(
      lock,
      async () => (id ? (await read(typed)).get(id) : undefined),
      stored => {
        const body = stored ? { ...stored, ...takeChanges(typed, filled, together)(stored) } : typed
        const isWritten = ([foundId, found]: [number, Body]) => (!id || foundId === id) && isAsTyped(body, found)
        return write<unknown>(
          () => (id ? edit(id, body) : add(body)),
          async () => [...(await read(body))].find(isWritten),
        )
      },
    )
}
