import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import { cancelOrder } from '../dev/backend/orders/cancellation'
import type { Order } from '../dev/backend/orders/orders'
import { recordPayments } from '../dev/backend/orders/payments'
import type { State } from '../dev/backend/state'
import { openProgram } from './flow'
import {
  addGarments,
  almostLeave,
  hasCursor,
  holdBack,
  openCounter,
  openOrderDesk,
  openScreen,
  press,
  scan,
  takeGuest,
  type,
} from './steps'

/** The customer pays the order at another till. */
const payElsewhere = (state: State, order: Order) =>
  recordPayments(state, order, [{ pay_type: 'CASH', amount: order.payable_amount, payment_no: `POS${'0'.repeat(32)}` }])

const codesOf = ({ items }: Order) => items.map(({ item_code }) => `L1:S102:${item_code}`)

test('ten garments are scanned and put away, and handed over when the rest is paid', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state } = backend
  const services = [
    '长袖衬衫',
    '短袖衬衫',
    '真丝衬衫',
    '羊毛西裤',
    '礼服衬衫',
    '枕套',
    '床单',
    '飞行员夹克',
    '印花衬衫',
    '蕾丝衬衫',
  ]
  const order = addOrder(state, {
    services,
    progress: 'partly',
    customer_name: '秦可心',
    customer_mobile: '13612340000',
  })
  await openOrderDesk(page)

  await press(page, '扫码上挂')
  const field = page.getByRole('dialog', { name: '确认衣物存放' }).getByLabel('扫描衣物')
  const confirm = page.getByRole('button', { name: /^(上挂存放|确认上挂)$/ })
  // If the clerk goes on or closes the window, a message names the garments whose slot was chosen, but not confirmed, and
  // those whose storing was refused.
  await hasCursor(field)
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: { refuse: '系统繁忙' } })
  await scan(page, codesOf(order)[5] ?? '')
  await page.getByRole('heading', { name: order.items[5]?.item_code }).waitFor()
  await confirm.click()
  await page.getByText('系统繁忙').waitFor()
  for (const [at, slot] of ['200', '091'].entries()) {
    await scan(page, codesOf(order)[at] ?? '')
    await page.getByRole('heading', { name: order.items[at]?.item_code }).waitFor()
    await page.getByRole('combobox', { name: '挂位' }).click()
    await type(page, slot)
  }
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()
  const forgotten = page.getByText('尚未确认存放，请重新扫描')
  const unconfirmed = [1, 0, 5].map(at => order.items[at]?.item_code).join('、')
  await page.getByTitle(`衣物 ${unconfirmed} 尚未确认存放`).waitFor()
  await press(page, '扫码上挂')
  // The next garment is scanned while the one before is still being stored. Only one can wait for that.
  const former = addOrder(state, { services: ['长袖衬衫'], progress: 'paid' })
  await hasCursor(field)
  await scan(page, codesOf(former)[0] ?? '')
  await page.getByRole('heading', { name: former.items[0]?.item_code }).waitFor()
  const store = await holdBack(page, /item\/\d+\/ready$/, { times: 1 })
  await confirm.click()
  await scan(page, codesOf(order)[0] ?? '')
  await scan(page, codesOf(order)[1] ?? '')
  await page.getByText('上一件尚未处理完，请重新扫描').waitFor()
  await store()
  await page.getByRole('heading', { name: order.items[0]?.item_code }).waitFor()
  expect(former.order_status).toBe('READY')
  for (const [at, code] of codesOf(order).entries()) {
    await hasCursor(field)
    await scan(page, code)
    await page.getByRole('heading', { name: order.items[at]?.item_code }).waitFor()
    expect(order.items[at]?.item_status).toBe('PROCESSING')
    const { x, y } = (await confirm.boundingBox())!
    await confirm.click()
    await page.getByRole('heading', { name: order.items[at]?.item_code }).waitFor({ state: 'detached' })
    // The second of two slow clicks closes nothing, however long the list has become.
    await page.mouse.click(x + 20, y + 20)
    await field.click()
  }
  expect(order.order_status).toBe('READY')
  expect(await forgotten.count()).toBe(0)
  const hanging = state.conveyors
    .flatMap(({ slots }) => slots.map(slot => slot.order_item_id))
    .filter(id => order.items.some(item => item.id === id))
  expect(hanging).toHaveLength(new Set(hanging).size)
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()

  await press(page, '扫码取衣')
  const pickup = page.getByRole('dialog', { name: '扫码取衣' })
  // The next garment is scanned before the first one's answer, which comes in the middle of the third one's code.
  const resolve = await holdBack(page, /scan\/resolve$/)
  const [first = '', second = '', third = ''] = codesOf(order)
  await scan(page, first)
  await scan(page, second)
  await scan(page, third, resolve)
  await pickup.getByText('3/10 件').waitFor()
  expect(await pickup.getByLabel('扫描衣物').inputValue()).toBe('')
  backend.misbehave({ path: 'laundry/order/*/payment/record', how: 'lose-answer' })
  const answer = await holdBack(page, /scan\/resolve$/)
  await scan(page, first)
  await pickup.getByRole('button', { name: '取衣补款' }).click()
  const booking = page.getByRole('button', { name: '确认已收款并登记' })
  await booking.waitFor()
  await answer()
  // A scan that is answered now doesn't take the cursor out of the payment.
  expect(await pickup.getByLabel('扫描衣物').and(page.locator(':focus')).count()).toBe(0)
  await booking.dblclick()
  await pickup.getByText('已结清').waitFor()
  // The payment dialog had the cursor. After it, scans still go to the pickup dialog.
  await page.getByRole('button', { name: '确认已收款并登记' }).waitFor({ state: 'detached' })
  for (const code of codesOf(order)) await scan(page, code)
  await pickup.getByText('10/10 件').waitFor()
  backend.misbehave({ path: 'laundry/order/*/complete', how: 'lose-answer' })
  await press(page, '全部核验，确认取衣')
  await page.getByText('全部衣物已核验，订单取衣完成').waitFor()
  expect(order).toMatchObject({ order_status: 'COMPLETED', pay_status: 'PAID', payments: [{}, { pay_type: 'WECHAT' }] })
  const told = state.smsRecords.filter(({ about }) => about.endsWith(`:${order.id}`))
  expect(told.map(({ name }) => name)).toEqual(['取衣通知', '消费通知'])
})

test('an order is found, and payments and cancellations are carried out once, even if answers get lost', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state } = backend
  const [paid, other] = [
    addOrder(state, { services: ['长袖衬衫', '枕套'], progress: 'online', customer_name: '秦可心' }),
    addOrder(state, { services: ['真丝衬衫'], progress: 'new', customer_name: '秦可意' }),
  ]
  await openOrderDesk(page)
  const drawer = page.getByRole('dialog', { name: /^订单详情/ })
  const rowOf = ({ order_no }: Order) => page.getByRole('row', { name: order_no })

  // The order's details come late, when the clerk is already searching for others. Its payment must not open then.
  const detailOf = ({ id }: Order) => new RegExp(`laundry/order/${id}$`)
  const offerPayment = await holdBack(page, detailOf(other), { times: 1 })
  await rowOf(other).getByRole('button', { name: '点击收款' }).dblclick()
  await page.getByLabel('客户姓名').fill('秦可')
  await page.keyboard.press('Enter')
  await page.getByText('共 2 条').waitFor()
  await offerPayment()
  expect(await page.getByRole('dialog').count()).toBe(0)

  // The details of the first order come late, when the clerk has opened the second one.
  const showFirst = await holdBack(page, detailOf(paid))
  await rowOf(paid).dblclick()
  await drawer.getByText('正在加载订单详情…').waitFor()
  await page.keyboard.press('Escape')
  await drawer.waitFor({ state: 'hidden' })
  await rowOf(other).dblclick()
  await drawer.getByText('真丝衬衫').waitFor()
  await showFirst()
  await drawer.getByRole('heading', { name: other.order_no }).waitFor()

  // A payment that opens late must not cover a question that was opened meanwhile: the next click would hit its button.
  const openPayment = await holdBack(page, detailOf(other), { times: 1 })
  await drawer.getByRole('button', { name: '登记收款' }).click()
  await press(page, '取消订单')
  await page.getByPlaceholder('请填写取消原因').waitFor()
  await openPayment()
  await press(page, '返回')

  // The payment is booked only after the program has given up waiting. It must not be booked again.
  backend.misbehave({ path: 'laundry/order/*/payment/record', how: 'lost-then-done' })
  await drawer.getByRole('button', { name: '登记收款' }).click()
  await press(page, '确认已收款并登记')
  await page.getByText('上次登记结果待核对，请用原记录重试，避免重复收款。').waitFor()
  await press(page, '稍后处理')
  // Refused in a window that was opened since, it can be entered anew.
  await drawer.getByRole('button', { name: '登记收款' }).click()
  backend.misbehave({ path: 'laundry/order/*/payment/record', how: { refuse: '收款通道维护中' } })
  await press(page, '核对并重试登记')
  await page.getByText('收款通道维护中').waitFor()
  expect(await page.getByLabel('本笔金额').inputValue()).toBe(other.payable_amount)
  await press(page, '稍后处理')
  await backend.catchUp()
  await drawer.getByRole('button', { name: '登记收款' }).click()
  await page.getByText('订单已无需补款，请刷新列表查看最新支付状态').waitFor()
  await drawer.getByText('已付款').waitFor()
  expect(other.payments).toHaveLength(1)
  await page.getByText('网络连接失败').waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')

  // The order is cancelled, but the answer gets lost. The refund is still reported.
  await page.getByLabel('客户姓名').fill('')
  await page.getByPlaceholder('订单号').click()
  for (const order of [other, paid]) {
    await scan(page, order.order_no)
    await page.getByText('共 1 条').waitFor()
    await rowOf(order).waitFor()
  }
  await press(page, '扫码查衣')
  await scan(page, codesOf(paid)[1] ?? '')
  backend.misbehave({ path: 'laundry/order/*/cancel', how: 'lose-answer' })
  await drawer.getByRole('button', { name: '取消订单' }).click()
  await page.getByPlaceholder('请填写取消原因').fill('顾客改了主意')
  await press(page, '确认取消并申请退款')
  await page.getByText('订单已取消，退款正在处理，请稍后查看退款进度').waitFor()
  await press(page, '刷新退款状态')
  await drawer.getByText('退款成功').waitFor()
  expect(paid).toMatchObject({ order_status: 'CANCELLED', refunds: [{ status: 'SUCCESS' }] })
})

test('what another till or a late answer has settled is shown, and its reminder ends', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const owing = addOrder(backend.state, { services: ['枕套'], progress: 'new' })
  const ready = addOrder(backend.state, { services: ['枕套'], progress: 'ready' })
  const unwanted = addOrder(backend.state, { services: ['枕套'], progress: 'new' })
  const rowOf = ({ order_no }: Order) => page.getByRole('row', { name: order_no })
  await openOrderDesk(page)

  await rowOf(unwanted).dblclick()
  await press(page, '确认上挂')
  const placing = page.getByRole('dialog', { name: '确认衣物存放' })
  await placing.waitFor()
  cancelOrder(backend.state, unwanted, '顾客改了主意')
  await placing.getByRole('button', { name: '确认上挂' }).click()
  await page.getByText('衣物状态已变化').waitFor()
  await rowOf(unwanted).getByText('已取消').waitFor()
  await placing.getByRole('button', { name: '关闭', exact: true }).click()
  await placing.waitFor({ state: 'hidden' })
  await page.keyboard.press('Escape')

  const pay = rowOf(owing).getByRole('button', { name: '点击收款' })
  await pay.click()
  // The Enter after a click on "移除" removes no other payment.
  for (let way = 0; way < 2; way++) await press(page, '添加另一种方式')
  await page.getByRole('button', { name: '移除' }).first().click()
  await page.keyboard.press('Enter')
  expect(await page.getByLabel('本笔金额').count()).toBe(2)
  await press(page, '稍后处理')
  // The cursor returns to the button, so that the clerk can continue from there.
  await hasCursor(pay)
  await page.keyboard.press('Enter')
  await page.getByText('待收 ¥6.00').waitFor()
  payElsewhere(backend.state, owing)
  await press(page, '确认已收款并登记')
  await page.getByText('收款金额不能超过待收金额 ¥0.00').waitFor()
  await press(page, '稍后处理')
  await rowOf(owing).getByText('已付款').waitFor()

  await rowOf(owing).dblclick()
  async function rack(): Promise<void> {
    await press(page, '批量上挂（1 件）')
    await press(page, '已放好，确认存放')
  }
  backend.misbehave({ path: 'laundry/order/batch/ready', how: '500-empty' })
  await rack()
  const interrupted = page.getByText(`订单 ${owing.order_no}：上挂请求中断`)
  await interrupted.waitFor()
  await rack()
  await interrupted.waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')

  // The refusal comes when the next order is open, and names its own.
  backend.misbehave({ path: 'laundry/order/*/complete', how: { refuse: '衣物待复核' } })
  const refuse = await holdBack(page, /order\/\d+\/complete$/, { times: 1 })
  await rowOf(ready).dblclick()
  await press(page, '确认取衣并完成订单')
  await press(page, '确定')
  await page.keyboard.press('Escape')
  await rowOf(owing).dblclick()
  await refuse()
  await page.getByText(`完成订单 ${ready.order_no}：衣物待复核`).waitFor()
  await page.keyboard.press('Escape')

  backend.misbehave({ path: 'laundry/order/*/complete', how: 'lost-then-done' })
  await rowOf(ready).dblclick()
  await press(page, '确认取衣并完成订单')
  await press(page, '确定')
  const doubt = page.getByText(`完成订单 ${ready.order_no}：网络连接失败`)
  await doubt.waitFor()
  await page.keyboard.press('Escape')
  await backend.catchUp()
  await press(page, '刷新')
  await doubt.waitFor({ state: 'detached' })

  // This order isn't at the top of the list, which begins with newer ones.
  const older = addOrder(backend.state, { services: ['枕套', '枕套'], progress: 'paid', hoursAgo: 48 })
  async function scanToStore(at: number): Promise<void> {
    await press(page, '扫码上挂')
    await hasCursor(page.getByLabel('扫描衣物'))
    await scan(page, codesOf(older)[at] ?? '')
    await page.getByRole('heading', { name: older.items[at]?.item_code }).waitFor()
  }
  // The answer about one garment comes when the next one is in the dialog.
  const place = await holdBack(page, /item\/\d+\/ready$/, { times: 1 })
  await scanToStore(1)
  await press(page, '确认上挂')
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()
  await scanToStore(0)
  await Promise.all([page.getByText(`衣物 ${older.items[1]?.item_code}：已放入普通待取区`).waitFor(), place()])
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: 'lost-then-done' })
  await press(page, '确认上挂')
  const unplaced = page.getByText(`确认存放衣物 ${older.items[0]?.item_code}：网络连接失败`)
  await unplaced.waitFor()
  await backend.catchUp()
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()

  await press(page, '扫码取衣')
  await scan(page, codesOf(ready)[0] ?? '')
  await page.getByText('该衣物当前不是待取状态').waitFor()
  await scan(page, codesOf(older)[0] ?? '')
  await unplaced.waitFor({ state: 'detached' })
})

test('thirty orders are handed over at once, and for each refused one the reason is shown', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const orders = Array.from({ length: 31 }, (_, at) =>
    addOrder(backend.state, {
      services: ['枕套'],
      progress: at % 10 === 5 ? 'owing' : 'ready',
      customer_name: '企业客户',
    }),
  )
  await openOrderDesk(page)
  await page.getByLabel('客户姓名').fill('企业客户')
  await page.keyboard.press('Enter')
  await page.getByText('15条/页').first().click()
  await page.getByRole('option', { name: '50条/页' }).click()
  await page.getByRole('row').nth(31).waitFor()

  // One order is still being completed. Until then the others can't be confirmed.
  const single = page.getByRole('row', { name: orders[0]?.order_no })
  const letGo = await holdBack(page, /order\/\d+\/complete$/)
  await single.dblclick()
  await press(page, '确认取衣并完成订单')
  await press(page, '确定')
  await page.keyboard.press('Escape')
  await page.getByLabel('选择当前页全部订单').check()
  expect(await page.getByRole('button', { name: '批量确认取衣' }).isDisabled()).toBe(true)
  await Promise.all([letGo(), page.getByText(`订单 ${orders[0]?.order_no} 已完成`).waitFor()])
  await single.getByText('已完成').waitFor()

  await page.getByLabel('选择当前页全部订单').check()
  await press(page, '批量确认取衣（30 单）')
  await press(page, '已交付，确认结单')
  const result = page.getByRole('dialog', { name: '批量操作结果' })
  await result.getByText('成功 27 项，失败 3 项。').waitFor()
  const refused = orders.filter(({ order_status }) => order_status === 'READY')
  expect(refused).toHaveLength(3)
  for (const { order_no } of refused) await result.getByText(`${order_no}：订单尚未结清`).waitFor()
  await result.getByRole('button').last().click()

  // Up to a hundred garments are scanned before they are put away together, so leaving asks first.
  const washed = addOrder(backend.state, {
    services: ['枕套', '床单', '枕套'],
    progress: 'paid',
    customer_name: '企业客户',
  })
  await press(page, '刷新')
  await page.getByLabel(`选择订单 ${washed.order_no}`).check()
  await press(page, /^批量上挂.*（3 件）$/)
  await scan(page, codesOf(washed)[1] ?? '')
  await page.getByText('已选中 床单').waitFor()
  // Garments that are still looked up would be left behind.
  const answer = await holdBack(page, /scan\/resolve/)
  for (const at of [0, 2]) await scan(page, codesOf(washed)[at] ?? '')
  expect(await page.getByRole('button', { name: '批量上挂存放 1 件' }).isDisabled()).toBe(true)
  await answer()
  await almostLeave(page, '已选的 3 件衣物尚未上挂。')
})

test('a payment still under way when the clerk takes the rest is booked once', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { orders } = backend.state
  const before = orders.length
  await openCounter(page)
  await takeGuest(page, '13900001111')
  await addGarments(page, '长袖衬衫')
  await press(page, /^收款/)
  await press(page, '部分收款')
  await type(page, '3')
  const answerLate = await holdBack(page, /laundry\/order$/, { answered: true })
  await press(page, '登记收款 ¥3.00')
  await expect.poll(() => orders.length).toBe(before + 1)
  await page.evaluate(() => history.back())
  await press(page, '离开')

  const order = orders.at(-1)!
  const pay = async () => {
    await openOrderDesk(page)
    await page.getByRole('row', { name: order.order_no }).getByRole('button', { name: '点击收款' }).click()
  }
  // The counter sends its part of the payment only after the order's answer. The amount typed for that part must not be
  // taken as a part of the rest.
  await pay()
  await page.getByLabel('本笔金额').fill('3')
  await answerLate()
  await page.getByText('待收 ¥12.00', { exact: true }).waitFor()
  expect(await page.getByLabel('本笔金额').inputValue()).toBe('0.00')
  await press(page, '稍后处理')

  // If the payment is refused, the amount that was entered is still there.
  backend.misbehave({ path: 'laundry/order/*/payment/record', how: { refuse: '收款通道维护中' } })
  await pay()
  await page.getByLabel('本笔金额').fill('1')
  // Once nothing is due, the payment closes.
  for (const next of ['1', '11.00', null]) {
    const answer = await holdBack(page, /payment\/record/, { times: 1 })
    await press(page, '确认已收款并登记')
    await page.evaluate(() => history.back())
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    await pay()
    await page.getByText('正在核对订单付款记录…').waitFor()
    await answer()
    if (!next) break
    await page.getByText('登记后待收').waitFor()
    expect(await page.getByLabel('本笔金额').inputValue()).toBe(next)
  }
  // The payment that is open by then may be another order's.
  await page.getByText(`订单 ${order.order_no} 收款已登记`).last().waitFor()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.getByRole('row', { name: order.order_no }).getByText('已付款').waitFor()
  expect(order.payments).toMatchObject([{ amount: '3.00' }, { amount: '1.00' }, { amount: '11.00' }])
})

test('a payment that is refused after the clerk has left is reported until the clerk closes the reminder', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const order = addOrder(backend.state, { services: ['枕套'], progress: 'new' })
  const { order_no } = order
  await openOrderDesk(page)
  const refuse = await holdBack(page, /payment\/record/)
  await page.getByRole('row', { name: order_no }).getByRole('button', { name: '点击收款' }).click()
  await press(page, '确认已收款并登记')
  await page.evaluate(() => history.back())
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  payElsewhere(backend.state, order)
  await refuse()
  const refusal = page.getByText(`订单 ${order_no} 收款：收款金额不能超过待收金额 ¥0.00`)
  await refusal.waitFor()
  // The customer has paid twice, so the reminder doesn't end when the order is settled.
  await openOrderDesk(page)
  await page.getByRole('row', { name: order_no }).getByText('已付款').waitFor()
  expect(await refusal.isVisible()).toBe(true)
})

test('links from other screens open an order, its photos or the pickup check', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const order = addOrder(backend.state, { services: ['枕套'], progress: 'ready' })
  const open = async (query: string) => {
    await openScreen(page, '首页')
    await page.evaluate(wanted => void (location.hash = `#/orders?${wanted}`), query)
  }
  await open(`order_no=${order.order_no}&open_detail=1`)
  await page.getByRole('heading', { name: `订单详情 · ${order.order_no}` }).waitFor()

  // A colleague has found a hole meanwhile.
  order.order_status = 'ABNORMAL'
  await press(page, '确认取衣并完成订单')
  await press(page, '确定')
  await page.getByRole('dialog').getByText('请查看衣物明细和状态时间线。').waitFor()
  await page.getByRole('row', { name: order.order_no }).getByText('异常').waitFor()
  order.order_status = 'READY'

  await page.keyboard.press('Escape')
  await open(`tab=images&order_no=${order.order_no}`)
  await page.getByRole('article').getByText(order.order_no).waitFor()
  await open(`scan=pickup&order_no=${order.order_no}`)
  await hasCursor(page.getByLabel('扫描衣物'))
  await scan(page, codesOf(order)[0] ?? '')
  await page.getByText('已核验：枕套').waitFor()
  expect(page.url()).toMatch(/orders\?order_no=LD\d+$/)
})
