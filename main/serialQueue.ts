/** Runs one operation after another, in the order of the calls, whatever became of the one before. */
export function serialQueue(): <T>(operation: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve()
  return operation => {
    const run = last.then(operation, operation)
    last = run.catch(() => {})
    return run
  }
}
