/** Runs operations one after the other, even if one fails. Urgent ones go before the others. */
export function serialQueue(): <T>(operation: () => Promise<T>, isUrgent?: boolean) => Promise<T> {
  const urgent: (() => Promise<void>)[] = []
  const waiting: typeof urgent = []
  let isRunning = false

  async function runAll(): Promise<void> {
    isRunning = true
    const takeNext = () => urgent.shift() ?? waiting.shift()
    for (let next = takeNext(); next; next = takeNext()) await next()
    isRunning = false
  }

  return (operation, isUrgent = false) =>
    new Promise((resolve, reject) => {
      const run = async () => void (await Promise.resolve().then(operation).then(resolve, reject))
      if (isUrgent) urgent.push(run)
      else waiting.push(run)
      if (!isRunning) void runAll()
    })
}
