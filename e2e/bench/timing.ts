import type { Locator, Page } from 'playwright-core'

/** Makes the page work so many times slower from now on. */
export async function slowDown(page: Page, times: number): Promise<void> {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: times })
}

/** The median of the times. */
export const milliseconds = (times: number[]) =>
  `${Math.round(times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0)} ms`

/** Measures one key press; an empty text stands for Backspace. */
export const timeKey = (page: Page, typed: string) =>
  page.evaluate(async text => {
    const start = performance.now()
    document.execCommand(text ? 'insertText' : 'delete', false, text)
    // This microtask runs after everything that the key press has triggered.
    await new Promise<void>(resolve => queueMicrotask(() => queueMicrotask(resolve)))
    const time = performance.now() - start
    await new Promise(resolve => setTimeout(resolve, 200))
    return time
  }, typed)

/** Presses a button, and measures from the end of the last answer until `count` of the new elements are drawn. */
export const timeShown = (pressed: Locator, selector: string, count = 20) =>
  pressed.evaluate(
    (button: HTMLElement, { selector, count }) =>
      new Promise<number>(resolve => {
        const drawn = new IntersectionObserver(() => {
          drawn.disconnect()
          const shownAt = performance.now()
          const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
          resolve(shownAt - Math.max(...answers.map(({ responseEnd }) => responseEnd)))
        })
        new MutationObserver((_, observer) => {
          const last = document.querySelectorAll(selector)[count - 1]
          if (!last) return
          observer.disconnect()
          drawn.observe(last)
        }).observe(document.body, { childList: true, subtree: true })
        // The browser keeps only 250 of these entries.
        performance.clearResourceTimings()
        button.click()
      }),
    { selector, count },
  )
