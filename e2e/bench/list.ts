import { startProgram } from '../program'
import { openScreen } from '../steps'
import { milliseconds, slowDown, timeShown } from './timing'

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
