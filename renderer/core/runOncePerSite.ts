import type { Ref } from 'vue'

/**
 * Allows one run at a time for each site: callers that come meanwhile share it. `isCurrent` tells the run whether its
 * answer still counts. It doesn't after a newer run, a change of the site, or `drop`, which the end of the login calls.
 */
export function runOncePerSite<T>(currentSiteId: Readonly<Ref<number>>, run: (isCurrent: () => boolean) => Promise<T>) {
  let newest = 0
  let running: { siteId: number; outcome: Promise<T> } | null = null

  function start(): Promise<T> {
    const siteId = currentSiteId.value
    if (running?.siteId === siteId) return running.outcome
    const number = ++newest
    const outcome = run(() => number === newest && siteId === currentSiteId.value).finally(() => {
      if (running?.outcome === outcome) running = null
    })
    running = { siteId, outcome }
    return outcome
  }

  function drop(): void {
    newest++
    running = null
  }

  return { start, drop }
}
