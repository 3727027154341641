import { shallowReactive } from 'vue'

/** Does a few pieces of work at a time, and each only once: a second call with the same key shares the outcome. */
export function workQueue<Result>(places: number) {
  const outcomes = shallowReactive(new Map<string, Promise<Result>>())
  const waiting: { key: string; begin: () => void }[] = []
  let running = 0

  function fillPlaces(): void {
    while (running < places) {
      const next = waiting.shift()
      if (!next) return
      running++
      next.begin()
    }
  }

  function enqueue(key: string, work: () => Promise<Result>): Promise<Result> {
    const outcome = new Promise<void>(begin => waiting.push({ key, begin })).then(work).finally(() => {
      running--
      outcomes.delete(key)
      fillPlaces()
    })
    outcomes.set(key, outcome)
    return outcome
  }

  function moveToFront(key: string): void {
    const at = waiting.findIndex(piece => piece.key === key)
    if (at > 0) waiting.unshift(...waiting.splice(at, 1))
  }

  return {
    /** Urgent work comes next, even if it was already waiting. */
    run(key: string, work: () => Promise<Result>, isUrgent = false): Promise<Result> {
      const outcome = outcomes.get(key) ?? enqueue(key, work)
      if (isUrgent) moveToFront(key)
      fillPlaces()
      return outcome
    },
    get isBusy(): boolean {
      return outcomes.size > 0
    },
    /** Resolves when all work that is known now has ended. */
    ended: async () => void (await Promise.allSettled(outcomes.values())),
  }
}
