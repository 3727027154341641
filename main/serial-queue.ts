/** Runs operations one after the other, in the order of the calls, even if one fails. */
export function serialQueue(): <T>(operation: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve()
  return operation => {
    const outcome = last.then(operation)
    last = outcome.catch(() => {})
    return outcome
  }
}
