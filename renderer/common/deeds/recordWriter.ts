import { repeatableWrite } from './actOrFind'
import { inTurn } from './inTurn'
import { isAsTyped } from './isAsTyped'
import { takeChanges } from './saveOver'

interface Records<Body> {
  /**
   * Saves with the same lock wait for each other. Name one record, or the whole list if saving one record changes
   * others.
   */
  lock: string
  /**
   * Returns what is stored now, by id. In a long list it is enough to read the edited record, or those that are like
   * `typed`.
   */
  read: (typed: Body) => Promise<Map<number, Body>>
  add: (body: Body) => Promise<unknown>
  edit: (id: number, body: Body) => Promise<unknown>
  /** Fields that mean something only with each other, such as a figure and its unit. */
  together?: readonly (readonly (keyof Body)[])[]
}

/**
 * For one dialog that adds a record to a list (id 0) or edits one. An edit writes only what was changed in the dialog:
 * others may have changed the rest since the list was read.
 *
 * When no answer came, a record that holds what was typed is taken for the one that was written. For a new record that
 * may be an older twin, which does as well: nobody needs the same price or level twice.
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
