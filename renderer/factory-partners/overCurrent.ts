import { changesToWrite } from '../common/saveOver'

/**
 * What is written when a form is saved: what was changed in it, over the record as it is now. Others may have changed
 * the rest since the form was filled. A record that isn't found any more is for the back-end to judge.
 */
export async function overCurrent<Fields extends object>(
  typed: Fields,
  filled: Partial<Fields>,
  read: () => Promise<Fields | undefined>,
): Promise<Fields> {
  const current = await read()
  const changes = changesToWrite(typed, filled)
  return current ? { ...current, ...changes } : typed
}
