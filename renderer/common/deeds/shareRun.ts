/** An operation that may be started again while it runs: later callers get the running one's outcome. */
export function shareRun<Args extends unknown[], T>(run: (...args: Args) => Promise<T>): (...args: Args) => Promise<T> {
  let running: Promise<T> | null = null
  return (...args) => {
    running ??= run(...args).finally(() => {
      running = null
    })
    return running
  }
}
