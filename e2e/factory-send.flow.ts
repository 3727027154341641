import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import { signIn } from '../dev/backend/signIn'
import type { FactoryOrder } from '../renderer/api/factory'
import { openProgram } from './flow'
import { changeUser, hasCursor, holdBack, openOrderDesk, openScreen, press, scan } from './steps'

/**
 * Matches the whole name, since the former question may still be closing, and its button begins with the same words.
 */
async function send(page: Page): Promise<void> {
  await page.getByRole('button', { name: '确认送厂', exact: true }).click()
  await press(page, '已交出，确认送厂')
}

test('a bag of ticked and scanned garments is sent to the factory once, even if answers get lost', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', size: { width: 1280, height: 672 } })
  const { state, misbehave } = backend
  const coats = (count: number, customer_name: string) =>
    addOrder(state, { services: Array<string>(count).fill('羊绒大衣'), progress: 'paid', customer_name })
  const [ticked, scanned, later] = [coats(9, '秦可心'), coats(3, '秦可意'), coats(1, '秦可人')]
  const shirt = addOrder(state, { services: ['长袖衬衫'], progress: 'paid' })
  const before = state.factoryOrders.length
  const codeOf = ({ item_code }: { item_code: string }) => `L1:S102:${item_code}`
  const summary = page.getByRole('complementary')
  const tab = (name: string) => page.getByRole('tab', { name })

  // The button 去送厂 searches for its garment. The search ends when the tab is left, and then all garments are listed.
  await openOrderDesk(page)
  await page.getByRole('row', { name: ticked.order_no }).dblclick()
  await page.getByRole('button', { name: '去送厂' }).first().dblclick()
  await page.getByText('共 1 件').waitFor()
  await tab('洗衣订单').click()
  await tab('送厂代洗').click()
  await expect.poll(() => page.getByRole('row').count()).toBeGreaterThan(14)

  // Until the search is answered, the garments of the former search can't be ticked.
  const tickAll = page.getByLabel('全选或取消当前页可送厂衣物')
  const find = await holdBack(page, /wait-send/, { times: 1 })
  await page.getByLabel('搜索待送厂衣物').fill(ticked.order_no)
  await page.keyboard.press('Enter')
  await tickAll.click({ force: true })
  await find()
  await page.getByText('共 9 件').waitFor()
  await tickAll.click()
  await expect.poll(() => page.getByRole('checkbox', { checked: true }).count()).toBe(10)
  // The chosen garments are kept while the clerk serves a customer.
  await tab('洗衣订单').click()
  await tab('送厂代洗').click()
  await press(page, '扫码加入')
  await hasCursor(page.getByLabel('扫描衣物'))
  const answer = await holdBack(page, /scan\/resolve$/)
  for (const item of [...scanned.items, ...shirt.items]) await scan(page, codeOf(item))
  // The bag can't be sent without the garments that are still looked up.
  expect(await summary.getByRole('button', { name: '确认送厂' }).isDisabled()).toBe(true)
  await answer()
  const dialog = page.getByRole('dialog', { name: '扫码加入送厂' })
  await dialog.getByText('本次送厂 12 件衣物').waitFor()
  await dialog.getByRole('listitem').getByText('该衣物不属于当前门店的待送厂衣物').waitFor()
  await press(page, '完成')

  misbehave({ method: 'POST', path: 'laundry/factory/order', how: 'lose-answer' })
  misbehave({ method: 'POST', path: 'laundry/factory/order/*/send', how: { gateway: 504 } })
  const tellOfIt = await holdBack(page, /factory\/order\/\d+$/)
  const amount = await summary.getByText(/^¥/).innerText()
  await press(page, '确认送厂')
  // A scan doesn't answer the question.
  await scan(page, codeOf(shirt.items[0]!))
  await press(page, '已交出，确认送厂')
  // The clerk begins the next bag before the first one is confirmed, and then keeps it.
  await press(page, '扫码加入')
  await Promise.all([page.getByText('送厂已确认，衣物状态已更新为“已送厂”').waitFor(), tellOfIt()])
  // Scans that are answered after the clerk has left still add their garments, and refused ones are named.
  const resolve = await holdBack(page, /scan\/resolve$/)
  for (const item of [...shirt.items, ...later.items]) await scan(page, codeOf(item))
  await page.keyboard.press('Escape')
  await page.getByRole('tab', { name: '洗衣订单' }).click()
  await Promise.all([page.getByText(`已加入 ${later.items[0]!.item_code}`).waitFor(), resolve()])
  await page.getByText(`衣物 ${shirt.items[0]!.item_code} 未加入本次送厂`).waitFor()
  // The garment's price is read before it rises.
  const look = page.waitForResponse(/wait-send/)
  await page.getByRole('tab', { name: '送厂代洗' }).click()
  await Promise.all([look, summary.getByText(later.items[0]!.item_code).waitFor()])
  const [sent, ...others] = state.factoryOrders.slice(before)
  expect([sent!.status, sent!.items.length, others]).toEqual(['SENT', 12, []])
  const factory = await signIn(backend, 'factory-worker')
  const { data } = await factory<FactoryOrder>(`laundry/factory/order/${sent!.id}`)
  expect(`¥${data.settlement_amount}`).toBe(amount)
  const codes = [...ticked.items, ...scanned.items].map(({ item_code }) => item_code)
  expect(data.handovers![0]!.items!.map(({ item_code }) => item_code)).toEqual(codes)

  // The price rises between the look and the handover.
  for (const item of state.pricePlans[0]!.items) item.price = '99.00'
  await send(page)
  await page.getByText(/：结算价已变化：预览 ¥[\d.]+，实际锁价 ¥99.00。/).waitFor()
  misbehave({ method: 'POST', path: 'laundry/factory/order/*/send', how: { refuse: '工厂今日不收件' } })
  for (const outcome of ['工厂今日不收件', '送厂已确认']) {
    await press(page, '确认发厂')
    await press(page, '已交出，确认发厂')
    await page.getByText(outcome).last().waitFor()
  }
  expect(state.factoryOrders.at(-1)).toMatchObject({ status: 'SENT', items: [{ settlement_price: '99.00' }] })
  // The messages about the bag end when it has been sent.
  await page.getByText(/结算价已变化|工厂今日不收件/).waitFor({ state: 'detached' })
})

test('garments that could not be sent stay chosen, and show the current price', async () => {
  const { page, backend } = await openProgram({ as: 'chain-manager' })
  const { state, misbehave } = backend
  const [coat, other] = addOrder(state, { services: ['羊绒大衣', '羊绒大衣'], progress: 'paid' }).items
  await openOrderDesk(page)
  await page.getByRole('tab', { name: '送厂代洗' }).click()
  await page.getByLabel(`选择衣物 ${coat!.item_code}`).click()
  await page.getByRole('checkbox', { name: coat!.item_code, checked: true }).waitFor()
  misbehave({ method: 'POST', path: 'laundry/factory/order', how: { refuse: '工厂暂停接单' } })
  for (const item of state.pricePlans[0]!.items) item.price = '99.00'
  await send(page)
  await page.getByText('工厂暂停接单。请先查看“待确认发厂”，确认没有生成加工单后再重试').waitFor()
  await page.getByRole('complementary').getByText('¥99.00').waitFor()
  expect(state.factoryOrders.some(({ status }) => status === 'DRAFT')).toBe(false)

  // The bag is created after the clerk was told of a failure. The next try sends that one, and doesn't create another.
  misbehave({ method: 'POST', path: 'laundry/factory/order', how: 'lost-then-done' })
  await send(page)
  await page.getByText(/^网络连接失败。请先查看/).waitFor()
  await backend.catchUp()
  await send(page)
  await page.getByText('送厂已确认').waitFor()
  expect(state.factoryOrders.at(-1)).toMatchObject({ status: 'SENT', items: [{ garment: coat }] })

  // If the clerk leaves the screen and returns during the sending, the garments aren't offered again.
  const waiting = page.getByLabel(`选择衣物 ${other!.item_code}`)
  await page.getByRole('tab', { name: '待送厂' }).click()
  await waiting.click()
  const make = await holdBack(page, /factory\/order$/, { times: 1 })
  await send(page)
  for (const name of ['洗衣订单', '送厂代洗']) await page.getByRole('tab', { name }).click()
  await waiting.waitFor()
  await make()
  await waiting.waitFor({ state: 'detached' })
})

test('a half-filled bag ends with the login, and a stock-taking is kept for whoever has begun it', async () => {
  const program = await openProgram({ as: 'chain-manager' })
  const { page, backend } = program
  const { state, misbehave } = backend
  const { items } = addOrder(state, { services: ['羊绒大衣', '羊绒大衣', '羊绒大衣'], progress: 'paid' })
  const summary = page.getByRole('complementary')
  const tab = (name: string) => page.getByRole('tab', { name })
  const fillBag = async () => {
    await openOrderDesk(page)
    await tab('送厂代洗').click()
    await summary.getByText('0 件衣物').waitFor()
    for (const { item_code } of items) await page.getByLabel(`选择衣物 ${item_code}`).click()
    await summary.getByText('3 件衣物').waitFor()
  }
  const counted = 'CS7-001,L1:S102:LI1'
  const countHolds = async (on: Page, text: string) => {
    await on.getByRole('tab', { name: '衣物输送线' }).click()
    await on.getByRole('tab', { name: '盘点' }).click()
    expect(await on.getByLabel('实扫明细').inputValue()).toBe(text)
  }
  await fillBag()
  await countHolds(page, '')
  await page.getByLabel('实扫明细').fill(counted)

  await changeUser(page, '周静怡', 'chain-owner')
  await fillBag()
  await countHolds(page, '')
  await page.evaluate(() => void window.desktop!.closeWindow())
  expect(await program.dialog.textContent()).toContain('“本次送厂”的 3 件衣物尚未送厂。')
  await program.answerDialog('留下')
  // A customer of another store comes in between.
  await openScreen(page, '收衣')
  for (const store of ['滨江店', '人民广场店']) {
    await page.getByRole('combobox', { name: '选择门店' }).click({ force: true })
    const option = page.getByRole('option', { name: store })
    await option.click()
    await option.waitFor({ state: 'hidden' })
  }
  await openOrderDesk(page)
  await tab('送厂代洗').click()
  await summary.getByText('3 件衣物').waitFor()
  await changeUser(page, '陆明远', 'chain-manager')
  await fillBag()

  // The bag is created, but its answer gets lost; it is then sent from the drafts.
  misbehave({ method: 'POST', path: 'laundry/factory/order', how: 'lost-then-done' })
  await send(page)
  const doubt = page.getByText(/请先查看“待确认发厂”/)
  await doubt.waitFor()
  await backend.catchUp()
  await tab('待确认').click()
  await press(page, '确认发厂')
  await press(page, '已交出，确认发厂')
  await page.getByText('送厂已确认').waitFor()
  await doubt.waitFor({ state: 'detached' })
  await tab('待送厂').click()
  await summary.getByText('0 件衣物').waitFor()

  const next = await program.restart()
  await openOrderDesk(next)
  await countHolds(next, counted)
})
