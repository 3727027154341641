import type { Locator } from 'playwright-core'
import { milliseconds } from './counterBench'
import { startProgram } from './program'
import { slowDown } from './slowDown'

/** A hundred held orders, from the end of the answer to the next picture. */
export async function listShown(slowdown: number): Promise<string> {
  const { page, backend, stop } = await startProgram({ as: 'chain-manager', motion: true })
  await slowDown(page, slowdown)
  const { holds } = backend.state
  const held = holds.findLast(({ store_id, expires_at }) => store_id === 21 && expires_at > Date.now() / 1000)
  if (!held) throw new Error('The store holds no order.')
  for (let id = 1001; id <= 1100; id++) holds.push({ ...held, id })

  await page.getByRole('link', { name: '挂单' }).click()
  await page.getByText('15条/页').first().click()
  await page.getByRole('option', { name: '100条/页' }).click()
  const times: number[] = []
  for (let run = 0; run < 9; run++) {
    await page.getByRole('tab', { name: '已过期' }).click()
    await page.getByRole('row').nth(50).waitFor({ state: 'detached' })
    times.push(await timeRows(page.getByRole('tab', { name: '全部' })))
  }
  await stop()
  return milliseconds(times)
}

const timeRows = (tab: Locator) =>
  tab.evaluate(
    (button: HTMLElement) =>
      new Promise<number>(resolve => {
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => {
          const shownAt = performance.now()
          const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
          resolve(shownAt - Math.max(...answers.map(({ responseEnd }) => responseEnd)))
        }
        new MutationObserver((_, observer) => {
          if (document.querySelectorAll('tbody tr').length < 100) return
          observer.disconnect()
          requestAnimationFrame(() => port2.postMessage('drawn'))
        }).observe(document.body, { childList: true, subtree: true })
        button.click()
      }),
  )
