import type { Locator } from 'playwright-core'
import { milliseconds } from './counterBench'
import { startProgram } from './program'
import { slowDown } from './slowDown'
import { openScreen } from './steps'

/** A page of a hundred orders at the desk, from the end of the answer to the picture: it fills the screen first. */
export async function listShown(slowdown: number): Promise<string> {
  const { page, stop } = await startProgram({ as: 'chain-owner', motion: true })
  await slowDown(page, slowdown)
  await openScreen(page, '订单')
  await page.getByText('15条/页').first().click()
  await page.getByRole('option', { name: '100条/页' }).click()
  const times: number[] = []
  for (let run = 0; run < 9; run++) {
    // The page before has grown to its end.
    await page.getByRole('row').nth(100).waitFor()
    await page.getByRole('tab', { name: '异常' }).click()
    await page.getByRole('row').nth(50).waitFor({ state: 'detached' })
    times.push(await timeShown(page.getByRole('tab', { name: '全部' }), '.order-table tbody tr', 12))
  }
  await stop()
  return milliseconds(times)
}

/** From the end of the last answer to the picture with so many of what the press brings. */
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
        // There is room for 250 of them.
        performance.clearResourceTimings()
        button.click()
      }),
    { selector, count },
  )
