import type { Page } from 'playwright-core'
import { startProgram } from './program'

/** What the page keeps after 50 and after 150 orders. What a day's 500 would pile up shows by then. */
export async function memoryKept(): Promise<string> {
  const { page, stop } = await startProgram({ as: 'chain-manager' })
  await page.getByRole('link', { name: '收衣' }).click()
  await page.getByRole('button', { name: '选择会员 / 散客开单' }).click()
  await page.getByRole('tab', { name: '散客开单' }).click()
  await page.getByLabel('散客手机号').fill('13700000001')
  await page.keyboard.press('Enter')
  await page.getByText('13700000001 · 散客').waitFor()
  // Nobody watches.
  await page.addStyleTag({ content: '* { transition: none !important; animation: none !important }' })

  const kept: string[] = []
  for (let order = 1; order <= 150; order++) {
    await takeOrder(page)
    if (order === 50 || order === 150) kept.push(await usedHeap(page))
  }
  await stop()
  return kept.join(', then ')
}

async function takeOrder(page: Page): Promise<void> {
  const drawer = page.getByRole('dialog', { name: '选择服务项目' })
  await page.getByLabel('搜索服务项目名称').fill('法兰绒衬衫')
  await page.keyboard.press('Enter')
  await drawer.waitFor()
  await page.keyboard.press('Control+Enter')
  await drawer.waitFor({ state: 'hidden' })
  for (const step of [/^收款/, /^登记收款/, /^完成开单/]) await page.getByRole('button', { name: step }).click()
  await page.locator('.customer:focus').waitFor()
}

async function usedHeap(page: Page): Promise<string> {
  // The last messages go.
  await page.waitForTimeout(4000)
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devTools.send('Runtime.getHeapUsage')
  await devTools.detach()
  return `${(usedSize / 1e6).toFixed(1)} MB`
}
