import { lastDays } from '../../renderer/common/values/days'
import { startProgram } from '../program'
import { openScreen } from '../steps'
import { milliseconds, slowDown, timeShown } from './timing'

/** Measures the home screen with both charts and the latest orders. */
export async function homeShown(slowdown: number): Promise<string> {
  const { page, stop } = await startProgram({ as: 'chain-owner', motion: true })
  await slowDown(page, slowdown)
  const times: number[] = []
  for (let run = 0; run < 9; run++) {
    await openScreen(page, '资料')
    await page.locator('.home').waitFor({ state: 'detached' })
    times.push(await timeShown(page.getByRole('button', { name: '首页' }), '.home :is(polyline, tbody tr)', 7))
  }
  await stop()
  return milliseconds(times)
}

/** Measures the income report for ninety days, with its chart and a row for each day. */
export async function reportShown(slowdown: number): Promise<string> {
  const { page, stop } = await startProgram({ as: 'chain-owner', motion: true })
  await slowDown(page, slowdown)
  await openScreen(page, '报表')
  const [first, last] = lastDays(90)
  await page.getByPlaceholder('开始日期').fill(first)
  await page.getByPlaceholder('结束日期').fill(last)
  await page.keyboard.press('Enter')
  const times: number[] = []
  for (let run = 0; run < 9; run++) {
    await page.getByRole('tab', { name: '经营概览' }).click()
    await page.getByText('门店净收款排名').waitFor()
    times.push(await timeShown(page.getByRole('tab', { name: '收入分析' }), '.reports tbody tr', 90))
  }
  await stop()
  return milliseconds(times)
}
