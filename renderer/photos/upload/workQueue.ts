import { shallowReactive } from 'vue'

/** Does a few pieces of work at a time, and each only once: a second call with the same key shares the outcome. */
export function workQueue<Result>(places: number) {
  const outcomes = shallowReactive(new Map<string, Promise<Result>>())
  const waiting: (() => void)[] = []
  let running = 0

  function fillPlaces(): void {
    while (running < places) {
      const begin = waiting.shift()
      if (!begin) return
      running++
      begin()
    }
  }

  function enqueue(key: string, work: () => Promise<Result>): Promise<Result> {
    const outcome = new Promise<void>(begin => waiting.push(begin)).then(work).finally(() => {
      running--
      outcomes.delete(key)
      fillPlaces()
    })
    outcomes.set(key, outcome)
    fillPlaces()
    return outcome
  }

  return {
    run: (key: string, work: () => Promise<Result>) => outcomes.get(key) ?? enqueue(key, work),
    get isBusy(): boolean {
      return outcomes.size > 0
    },
    /** Resolves when all work that is known now has ended. */
    ended: async () => void (await Promise.allSettled(outcomes.values())),
  }
}
