import type { Locator } from 'playwright-core'
import { milliseconds } from './counterBench'
import { startProgram } from './program'
import { slowDown } from './slowDown'
import { openScreen } from './steps'

/** Measures the order list with a hundred rows, from the end of the answer until the screen is filled. */
export async function listShown(slowdown: number): Promise<string> {
  const { page, stop } = await startProgram({ as: 'chain-owner', motion: true })
  await slowDown(page, slowdown)
  await openScreen(page, '订单')
  await page.getByText('15条/页').first().click()
  await page.getByRole('option', { name: '100条/页' }).click()
  const times: number[] = []
  for (let run = 0; run < 9; run++) {
    // Waits until all rows of the former list are drawn.
    await page.getByRole('row').nth(100).waitFor()
    await page.getByRole('tab', { name: '异常' }).click()
    await page.getByRole('row').nth(50).waitFor({ state: 'detached' })
    times.push(await timeShown(page.getByRole('tab', { name: '全部' }), '.order-table tbody tr', 12))
  }
  await stop()
  return milliseconds(times)
}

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
