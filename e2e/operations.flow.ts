import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import { signIn } from '../dev/backend/signIn'
import { shiftDay, todayChina } from '../renderer/common/values/days'
import { openProgram } from './flow'
import {
  addGarments,
  almostLeave,
  holdBack,
  openCounter,
  openOrderDesk,
  openScreen,
  press,
  scan,
  takeGuest,
} from './steps'

async function openShifts(page: Page): Promise<void> {
  await page.locator('button.account').click()
  await page.getByRole('menuitem', { name: '门店交班' }).click()
}

/** Clicks with force, since the chosen value lies over the field. */
async function choose(page: Page, select: string, option: string): Promise<void> {
  await page.getByRole('combobox', { name: select }).and(page.locator(':enabled')).click({ force: true })
  await page.getByRole('option', { name: option }).click()
}

test('a shift is closed and the next one opened once, whatever answers get lost', async () => {
  const { page, backend } = await openProgram({ as: 'chain-manager', size: { width: 1280, height: 672 } })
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
  const content = page.locator('main')
  await page.getByText('点击可查看该类提醒中最早的一单').waitFor()
  await content.evaluate(main => main.scrollTo(0, main.scrollHeight))
  await openShifts(page)
  await isRunning()
  expect(await content.evaluate(main => main.scrollTop)).toBe(0)

  // The closing got no answer. After the dialog the page shows what became of it, even if the preview has failed.
  backend.misbehave({ path: 'laundry/store/21/shift/*/close', how: 'lose-answer' })
  await tryToClose()
  await scan(page, 'LI00012345')
  await press(page, '确认交班')
  await dialog.getByText(/请刷新预览核实班次结果后再操作。/).waitFor()
  expect(await dialog.getByRole('button', { name: '确认交班' }).isDisabled()).toBe(true)
  backend.misbehave({ path: 'laundry/store/21/shift/*/preview', how: '500-envelope' })
  await press(page, '刷新预览')
  await dialog.getByText('服务器开小差了，请稍后再试').waitFor()
  // Escape doesn't close the dialog while it holds a note for the next shift.
  await page.keyboard.press('Escape')
  await almostLeave(page, '交班备注尚未保存。')
  await press(page, '取消')
  await isClosed()

  backend.misbehave({ path: 'laundry/store/21/shift/open', how: { gateway: 504 } })
  await press(page, '开始班次')
  await press(page, '确认开班')
  await dialog.getByText('网关等待后端应答超时').waitFor()
  await press(page, '确认开班')
  await dialog.getByText('当前门店已有进行中的班次').waitFor()
  await press(page, '取消')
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
  await dialog.getByText('当前门店已有进行中的班次').waitFor()
  await press(page, '取消')
  await isRunning()
  await shown.getByText('备注：晚班').waitFor()
  expect(ofStore()).toHaveLength(before + 2)

  // Another till closes this shift and begins the next one, which has to be closed as well.
  await other(`laundry/store/21/shift/${now().id}/close`, { remark: '' })
  await other('laundry/store/21/shift/open', { remark: '夜班' })
  await tryToClose()
  await dialog.getByText('该班次已完成交班，以下为保存的固定快照。').waitFor()
  await dialog.getByRole('button', { name: '关闭', exact: true }).last().click()
  await shown.getByText('备注：夜班').waitFor()
  // The same happens while the dialog is open, and the user leaves it after the refusal.
  await tryToClose()
  await other(`laundry/store/21/shift/${now().id}/close`, { remark: '' })
  await other('laundry/store/21/shift/open', { remark: '早班' })
  await press(page, '确认交班')
  await dialog.getByText(/该班次已完成交班，结果不能修改。/).waitFor()
  await press(page, '取消')
  await shown.getByText('备注：早班').waitFor()

  // The dialog stays open while the shift is being closed. A preview that was requested before comes too late.
  const goOn = await holdBack(page, /store\/access$/)
  await press(page, '刷新数据')
  await tryToClose()
  const showEarlier = await holdBack(page, /\/preview$/, { answered: true, times: 1 })
  await Promise.all([page.waitForRequest(/\/preview$/), goOn()])
  const close = await holdBack(page, /\/close$/, { times: 1 })
  await press(page, '确认交班')
  await page.keyboard.press('Escape')
  expect(await dialog.isVisible()).toBe(true)
  await close()
  await isClosed()
  await showEarlier()
  await isClosed()

  // The shift is opened only after its answer was lost, while the user reads the failure.
  backend.misbehave({ path: 'laundry/store/21/shift/open', how: 'lost-then-done' })
  await press(page, '开始班次')
  await press(page, '确认开班')
  await dialog.getByText('网络连接失败').waitFor()
  await backend.catchUp()
  await page.keyboard.press('Escape')
  await isRunning()

  // A user who has left the page meanwhile is still told the outcome.
  await tryToClose()
  await other(`laundry/store/21/shift/${now().id}/close`, { remark: '' })
  const refuse = await holdBack(page, /\/close$/)
  await press(page, '确认交班')
  await page.evaluate(() => history.back())
  await page.getByRole('heading', { name: '经营提醒' }).waitFor()
  await Promise.all([page.getByText(/店交班：.*请刷新预览核实班次结果后再操作。/).waitFor(), refuse()])
})

test('home, reports and both shifts show the same income for a day', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const earlier = { store_id: 23, services: ['长袖衬衫'], hoursAgo: 70 }
  const owing = addOrder(backend.state, { ...earlier, progress: 'new', customer_name: '秦可意' })
  const paid = addOrder(backend.state, { ...earlier, progress: 'online', customer_name: '秦可心' })
  const shown = page.getByRole('region', { name: '当前班次' })
  const centsOf = async (text: Promise<string>) => Math.round(Number((await text).replace(/[^\d.-]/g, '')) * 100)
  const netOfShift = () => centsOf(shown.locator('.net_amount dd').first().innerText())

  await openShifts(page)
  await choose(page, '交班门店', '云织干洗大学城店')
  await page.getByText('当前门店尚未开班。').waitFor()
  await press(page, '开始班次')
  await press(page, '确认开班')
  await shown.getByText('进行中 · 预览').waitFor()

  await openCounter(page)
  await takeGuest(page, '13600000001')
  await addGarments(page, '长袖衬衫')
  await press(page, /^收款/)
  await press(page, /^登记收款/)
  await page.getByRole('dialog', { name: '收款登记成功' }).waitFor()
  await press(page, '完成开单，稍后拍照，继续开单')

  await openOrderDesk(page)
  const drawer = page.getByRole('dialog', { name: /^订单详情/ })
  await page.getByLabel('客户姓名').fill('秦可')
  await page.keyboard.press('Enter')
  await page.getByRole('row', { name: owing.order_no }).dblclick()
  await drawer.getByRole('button', { name: '登记收款' }).click()
  await press(page, '确认已收款并登记')
  await drawer.getByText('已付款').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('row', { name: paid.order_no }).dblclick()
  await drawer.getByRole('button', { name: '取消订单' }).click()
  await page.getByPlaceholder('请填写取消原因').fill('顾客改了主意')
  await press(page, '确认取消并申请退款')
  await press(page, '刷新退款状态')
  await drawer.getByText('退款成功').waitFor()
  await page.keyboard.press('Escape')

  await openShifts(page)
  await press(page, '交班预览')
  await press(page, '确认交班')
  await shown.getByText('已交班 · 固定快照').waitFor()
  const first = await netOfShift()
  await press(page, '开始班次')
  await press(page, '确认开班')
  // This order is paid a minute after its creation, which is now. It costs more than the refund, which may fall into
  // this shift if it was given in the second of the closing.
  addOrder(backend.state, { store_id: 23, services: ['羊毛大衣'], progress: 'paid', hoursAgo: 1 / 60 })
  await shown.getByText('进行中 · 预览').waitFor()
  await press(page, '刷新数据')
  await expect.poll(netOfShift).toBeGreaterThan(0)
  const day = first + (await netOfShift())

  // The latest orders keep their place while the figures are loading.
  const showFigures = await holdBack(page, /dashboard\/summary/)
  await openScreen(page, '首页')
  const orders = page.getByRole('table', { name: '最新订单' })
  await orders.getByText('查看').first().waitFor()
  const place = (await orders.boundingBox())?.y
  await showFigures()
  const figure = (label: string) => centsOf(page.locator('article', { hasText: label }).locator('strong').innerText())
  await expect.poll(() => figure('今日营业额')).toBe(day)
  expect((await orders.boundingBox())?.y).toBe(place)
  await press(page, '报表业绩')
  await choose(page, '选择门店', '大学城店')
  await expect.poll(() => figure('洗护营业额')).toBe(day)
  await page.getByRole('tab', { name: '收入分析' }).click()
  await expect.poll(() => figure('订单净收款')).toBe(day)

  // Both typed days are applied, also for a later period than before. A day in the future becomes today.
  const days = ['开始日期', '结束日期'].map(name => page.getByPlaceholder(name))
  const today = todayChina()
  for (const [first, last] of [
    [-9, -8],
    [-1, 0],
    [-5, 3],
  ] as const) {
    const period = [shiftDay(today, first), shiftDay(today, last)]
    const taken = [shiftDay(today, first), shiftDay(today, Math.min(last, 0))]
    const asked = page.waitForRequest(request => taken.every(day => request.url().includes(day)))
    for (const [at, field] of days.entries()) {
      await field.click()
      await field.fill(period[at]!)
    }
    await page.keyboard.press('Tab')
    await asked
  }
})

test('a report that stays open over midnight keeps its days, and offers the new one', async () => {
  const { page } = await openProgram({ as: 'chain-owner' })
  await page.clock.install()
  await page.reload()
  await openScreen(page, '报表')
  const last = page.getByPlaceholder('结束日期')
  const before = await last.inputValue()
  await last.click()
  const offered = page.locator('.el-date-table td.available')
  const count = await offered.count()
  await page.clock.fastForward(24 * 3_600_000)
  await expect.poll(() => offered.count()).not.toBe(count)
  // The report keeps its days until others are chosen.
  expect(await last.inputValue()).toBe(before)
})

test('a notice opens its screen only while its reader waits for it', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const own = backend.state.messages.filter(({ uid }) => uid === 1002)
  for (const [at, message] of own.entries()) message.is_read = at < 16 ? 0 : 1
  await page.getByRole('button', { name: /^消息中心/ }).click()
  // Another filter shows its notices from the top, however far down the list was scrolled.
  const list = page.locator('.messages')
  await page.getByText(/^共 \d+ 条$/).waitFor()
  await list.evaluate(frame => frame.scrollTo(0, 9000))
  await choose(page, '消息筛选', '仅看未读')
  await page.getByText('共 16 条').waitFor()
  expect(await list.evaluate(frame => frame.scrollTop)).toBe(0)
  await page.locator('.el-pager').getByText('2').click()
  const rows = page.getByRole('button', { name: /^未读消息：/ })
  await expect.poll(() => rows.count()).toBe(1)
  // After the last notice of this page the first one is shown, and isn't called empty if it can't be read.
  await page.route(/message\?.*page=1&/, route => route.abort(), { times: 1 })
  await rows.press('Enter')
  await press(page, '重新加载')
  await expect.poll(() => rows.count()).toBe(15)
  await page.getByRole('button', { name: '消息中心，15 条未读消息' }).waitFor()

  const read = await holdBack(page, /message\/\d+\/read$/)
  await page.getByRole('button', { name: '查看订单' }).first().click()
  await openCounter(page)
  await read()
  expect(own.filter(({ is_read }) => !is_read)).toHaveLength(14)
  await page.waitForTimeout(300)
  await page.getByText('还没有选择衣物').waitFor()

  await page.getByRole('button', { name: /^消息中心/ }).click()
  const { order_no } = backend.state.orders.find(({ id }) => own.some(one => !one.is_read && one.biz_id === id))!
  await page.getByLabel('搜索消息').fill(order_no)
  await expect.poll(() => page.getByRole('button', { name: '查看订单' }).count()).toBe(1)
  await press(page, '查看订单')
  await page
    .getByRole('dialog', { name: /^订单详情/ })
    .getByText(order_no)
    .first()
    .waitFor()
  await page.keyboard.press('Escape')

  // The notices are marked only after their reader has left and come back. The list stays that of the new filter.
  await page.getByRole('button', { name: /^消息中心/ }).click()
  await choose(page, '消息筛选', '仅看未读')
  const readAll = await holdBack(page, /message\/read-all$/)
  await press(page, '全部已读')
  await openCounter(page)
  await page.getByRole('button', { name: /^消息中心/ }).click()
  await page.getByRole('heading', { name: '消息中心' }).waitFor()
  await Promise.all([page.getByText(/^已将 \d+ 条消息标记为已读$/).waitFor(), readAll()])
  expect(await list.locator('li').count()).toBe(15)
})
