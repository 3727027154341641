/** Runs operations one after the other, even if one fails. An urgent one goes before those that wait. */
export function serialQueue(): <T>(operation: () => Promise<T>, isUrgent?: boolean) => Promise<T> {
  const waiting: (() => Promise<void>)[] = []
  let isRunning = false

  async function runAll(): Promise<void> {
    isRunning = true
    for (let next = waiting.shift(); next; next = waiting.shift()) await next()
    isRunning = false
  }

  return (operation, isUrgent = false) =>
    new Promise((resolve, reject) => {
      const run = async () => void (await Promise.resolve().then(operation).then(resolve, reject))
      if (isUrgent) waiting.unshift(run)
      else waiting.push(run)
      if (!isRunning) void runAll()
    })
}
