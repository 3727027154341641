import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { signIn } from '../dev/backend/signIn'
import { openProgram } from './flow'
import { press, scan } from './steps'

async function openShifts(page: Page): Promise<void> {
  await page.locator('button.account').click()
  await page.getByRole('menuitem', { name: '门店交班' }).click()
}

test('a shift is closed and begun once, whatever becomes of the answers and at whichever till', async () => {
  const { page, backend } = await openProgram({ as: 'chain-manager' })
  const other = await signIn(backend, 'chain-owner')
  const ofStore = () => backend.state.shifts.filter(({ store_id }) => store_id === 21)
  const now = () => ofStore().at(-1)!
  const shown = page.getByRole('region', { name: '当前班次' })
  const dialog = page.getByRole('dialog')
  const isClosed = () => shown.getByText('已交班 · 固定快照').waitFor()
  const isRunning = () => shown.getByText('进行中 · 预览').waitFor()
  const tryToClose = async () => {
    await press(page, '交班预览')
    await dialog.getByText('统计时间').waitFor()
  }
  const before = ofStore().length
  await openShifts(page)

  // Nobody knows what became of it: who leaves sees the truth, and so does who looks again.
  backend.misbehave({ path: 'laundry/store/21/shift/*/close', how: 'lose-answer' })
  await tryToClose()
  await scan(page, 'LI00012345')
  await press(page, '确认交班')
  await dialog.getByText(/请刷新预览核实班次结果后再操作。/).waitFor()
  expect(await dialog.getByRole('button', { name: '确认交班' }).isDisabled()).toBe(true)
  await page.keyboard.press('Escape')
  await isClosed()

  backend.misbehave({ path: 'laundry/store/21/shift/open', how: { gateway: 504 } })
  await press(page, '开始班次')
  await press(page, '确认开班')
  await isRunning()
  await dialog.waitFor({ state: 'hidden' })
  expect(ofStore()).toHaveLength(before + 1)

  backend.misbehave({ path: 'laundry/store/21/shift/*/close', how: '500-envelope' })
  await tryToClose()
  await press(page, '确认交班')
  await press(page, '刷新预览')
  await dialog.getByText('统计时间').waitFor()
  await other(`laundry/store/21/shift/${now().id}/close`, { remark: '' })
  await press(page, '确认交班')
  await dialog.getByText(/该班次已完成交班，结果不能修改。请刷新预览/).waitFor()
  await press(page, '刷新预览')
  await dialog.getByText('该班次已完成交班，以下为保存的固定快照。').waitFor()
  await dialog.getByRole('button', { name: '关闭', exact: true }).last().click()
  await isClosed()

  await press(page, '开始班次')
  await other('laundry/store/21/shift/open', { remark: '晚班' })
  await press(page, '确认开班')
  await page.getByText('当前门店已有进行中的班次').waitFor()
  await isRunning()
  await shown.getByText('备注：晚班').waitFor()
  expect(ofStore()).toHaveLength(before + 2)
})
