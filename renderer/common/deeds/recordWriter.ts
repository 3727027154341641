import { repeatableWrite } from './actOrFind'
import { inTurn } from './inTurn'
import { isAsTyped } from './isAsTyped'
import { takeChanges } from './saveOver'

interface Records<Body> {
  /** What takes turns: the record alone, unless a save also changes its neighbours. */
  of: string
  /** What is stored now, by its ids: of a long list only what may be the record, or what was typed. */
  read: (typed: Body) => Promise<Map<number, Body>>
  add: (body: Body) => Promise<unknown>
  edit: (id: number, body: Body) => Promise<unknown>
  /** Fields that mean something only with each other. */
  together?: readonly (readonly (keyof Body)[])[]
}

/**
 * For one dialog, which was filled from a list of any age: only what was edited goes over the record as it is now, or
 * an extra would cost again what it cost this morning. Id 0 is a new one. Without an answer it looks what is stored; a
 * twin from before passes for the new one, since nobody needs the same price or level twice.
 */
export function recordWriter<Body extends object>(
  id: number,
  filled: Partial<Body>,
  { of, read, add, edit, together }: Records<Body>,
) {
  const write = repeatableWrite()
  return (typed: Body): Promise<unknown> =>
    inTurn(
      of,
      async () => (id ? (await read(typed)).get(id) : undefined),
      now => {
        const body = now ? { ...now, ...takeChanges(typed, filled, together)(now) } : typed
        return write<unknown>(
          () => (id ? edit(id, body) : add(body)),
          async () =>
            [...(await read(body))].find(([stored, record]) => (!id || stored === id) && isAsTyped(body, record)),
        )
      },
    )
}
