import type { Page } from 'playwright-core'
import { startProgram } from '../program'
import { addGarments, openCounter, press, takeGuest } from '../steps'

/** Memory that the page uses after 50 and after 150 orders. If it grows, that would add up over a day of 500. */
export async function memoryKept(): Promise<string> {
  const { page, stop } = await startProgram({ as: 'chain-manager' })
  await openCounter(page)
  await takeGuest(page, '13700000001')

  const kept: string[] = []
  for (let order = 1; order <= 150; order++) {
    await takeOrder(page)
    if (order === 50 || order === 150) kept.push(await usedHeap(page))
  }
  await stop()
  return kept.join(', then ')
}

async function takeOrder(page: Page): Promise<void> {
  await addGarments(page, '法兰绒衬衫')
  for (const step of [/^收款/, /^登记收款/, /^完成开单/]) await press(page, step)
  await page.locator('.customer:focus').waitFor()
}

async function usedHeap(page: Page): Promise<string> {
  // Waits until the last messages have disappeared.
  await page.waitForTimeout(4000)
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devTools.send('Runtime.getHeapUsage')
  await devTools.detach()
  return `${(usedSize / 1e6).toFixed(1)} MB`
}
