import type { Page } from 'playwright-core'
import { addOrder } from '../../dev/backend/orders/addOrder'
import { startProgram } from '../program'
import { openScreen, scan } from '../steps'
import { milliseconds, slowDown } from './timing'

/** Measures a scan on a sheet with 200 garments, from the end of the answer, which contains the whole sheet. */
export async function scanShown(slowdown: number): Promise<string> {
  const { page, backend, stop } = await startProgram({ as: 'factory-worker', motion: true })
  const { items } = addOrder(backend.state, { services: Array<string>(200).fill('羊毛大衣'), progress: 'factory' })
  await openScreen(page, '入厂')
  await page.getByText('已扫描 0 / 200 件').waitFor()
  await slowDown(page, slowdown)
  const times: number[] = []
  for (const { item_code } of items.slice(0, 9)) {
    const counted = timeCount(page)
    await scan(page, `L1:S102:${item_code}`)
    times.push(await counted)
  }
  await stop()
  return milliseconds(times)
}

/** Waits until a frame with the changed count is drawn. */
const timeCount = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>(resolve => {
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => {
          const shownAt = performance.now()
          const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
          resolve(shownAt - Math.max(...answers.map(({ responseEnd }) => responseEnd)))
        }
        const observer = new MutationObserver(() => {
          observer.disconnect()
          requestAnimationFrame(() => port2.postMessage('drawn'))
        })
        performance.clearResourceTimings()
        observer.observe(document.querySelector('.count-cards')!, { childList: true, subtree: true })
      }),
  )
