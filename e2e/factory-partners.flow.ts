import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import { available } from '../dev/backend/partnerships/prepaidAccounts'
import { signIn } from '../dev/backend/signIn'
import type { FactoryOrder } from '../renderer/api/factorySend'
import { openProgram } from './flow'
import { almostLeave, changeUser, holdBack, openScreen, press, type } from './steps'

const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })
const said = (page: Page, text: string | RegExp) => page.getByText(text).last().waitFor()

const closeDrawer = (page: Page) => page.locator('.el-drawer__close-btn').last().click()

/** Clicks with force, since the chosen value lies over the field. */
async function choose(page: Page, field: string, option: string): Promise<void> {
  await page.getByRole('combobox', { name: field }).and(page.locator(':enabled')).click({ force: true })
  await page.getByRole('option', { name: option }).click()
}

async function openPartners(page: Page): Promise<void> {
  await openScreen(page, '设置')
  await press(page, '代洗合作')
  await choose(page, '选择对接门店', '云织干洗大学城店')
}

test('a store and a factory agree on prices and a prepaid account, even if answers get lost', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state } = backend
  state.partnerships = state.partnerships.filter(({ client_store_id }) => client_store_id !== 23)
  state.stores.find(({ id }) => id === 23)!.default_factory_partner_id = 0
  const partners = state.partnerships.length

  await openPartners(page)
  await page.getByText('当前门店尚未建立代洗合作关系').waitFor()
  const ids = page.locator('.ids strong')
  const [site = '', store = ''] = await ids.allInnerTexts()

  // The factory's office creates a price plan, and copies the prices of another one into it.
  await changeUser(page, '陆明远', 'factory-admin')
  await openScreen(page, '客户')
  await page.getByRole('tab', { name: '工厂价目表' }).click()
  await press(page, '新增方案')
  await page.getByLabel('方案名称').fill('大学城价目')
  await page.getByPlaceholder('失效时间').fill('2099-05-31')
  await page.keyboard.press('Enter')
  backend.misbehave({ method: 'POST', path: 'laundry/factory/price_plan', how: 'lose-answer' })
  await press(page, '保存方案')
  await said(page, '价格方案已保存')
  // The plan is valid until the end of its last day.
  expect(state.pricePlans.at(-1)!.end_time).toBe(new Date(2099, 4, 31, 23, 59, 59).getTime() / 1000)
  const row = page.getByRole('row').filter({ hasText: '大学城价目' })
  await row.getByRole('button', { name: '维护价格' }).click()
  await press(page, '复制其他方案')
  await choose(page, '来源方案', '标准代洗价目')
  await press(page, '确认复制')
  await said(page, `已复制 ${state.pricePlans[0]!.items.length} 条价格`)
  // A search shows its results from the top, however far down the list was scrolled.
  const frame = page.locator('.price-tree .list-table')
  await frame.evaluate(table => table.scrollTo(0, 9000))
  await page.getByLabel('搜索价格明细').fill('大衣')
  expect(await frame.evaluate(table => table.scrollTop)).toBe(0)
  await page.getByLabel('搜索价格明细').fill('羊毛大衣')
  // A colleague adds original prices meanwhile; saving the new price keeps them.
  const prices = state.pricePlans.at(-1)!.items
  for (const price of prices) price.original_price = '60.00'
  await page.getByRole('row').filter({ hasText: '短款' }).first().getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('结算价').and(page.locator(':focus')).waitFor()
  await type(page, '26.5')
  await press(page, '保存价格')
  await page.getByText('¥ 26.5').waitFor()
  expect(prices.every(({ original_price }) => original_price === '60.00')).toBe(true)
  await closeDrawer(page)

  // What the back-end refuses stays in the form, for another try.
  await page.getByRole('tab', { name: '合作门店' }).click()
  await press(page, '新增合作门店')
  const form = dialog(page, '新增合作门店')
  await choose(page, '价格方案', '大学城价目')
  await form.getByLabel('合作商户 ID').fill(site)
  await form.getByLabel('合作门店 ID').fill(store)
  await form.getByRole('button', { name: '核验门店' }).click()
  await form.getByText('云织干洗连锁 / 云织干洗大学城店').waitFor()
  await form.getByLabel('合作编码').fill('DXC-1')
  backend.misbehave({ method: 'POST', path: 'laundry/factory/partner', how: { refuse: '系统繁忙，请稍后重试' } })
  await press(page, '建立合作')
  await form.getByText('系统繁忙，请稍后重试').waitFor()
  expect(state.partnerships).toHaveLength(partners)
  await press(page, '建立合作')
  await said(page, '合作门店已建立，请配置服务映射')
  expect(state.partnerships).toHaveLength(partners + 1)
  const partnership = state.partnerships.at(-1)!

  const chain = page.getByRole('row', { name: '云织干洗连锁' })
  await chain.getByRole('cell', { name: '3', exact: true }).waitFor()
  await chain.getByRole('button', { name: '查看' }).click()
  const card = page.locator('.card').filter({ hasText: '云织干洗大学城店' })
  await card.getByRole('button', { name: '管理该门店服务映射' }).click()
  await press(page, '批量映射')
  await page.getByText('待映射').waitFor()
  const tick = dialog(page, '批量服务映射').getByRole('checkbox', { disabled: false }).first()
  await tick.click()
  await page.keyboard.press('Escape')
  // The list of prices doesn't open by itself after a question or while scrolling: the next click could choose a price.
  await page.locator('.rule .choice').nth(5).click()
  await page.getByRole('option', { selected: true }).click()
  await almostLeave(page, '批量服务映射尚未保存。')
  await page.locator('.price-select :focus').waitFor({ state: 'attached' })
  expect(await page.getByRole('combobox', { expanded: true }).count()).toBe(0)
  await tick.click()
  for (let turn = 0; turn < 8; turn++) {
    await page.mouse.wheel(0, 100)
    await page.waitForTimeout(50)
  }
  expect(await page.getByRole('option').count()).toBe(0)
  // An open list closes when the table is scrolled, since it would end up beside another row.
  await page.locator('.rule .choice').nth(7).click()
  await page.getByRole('option').first().waitFor()
  await page.getByRole('columnheader', { name: '匹配提示' }).hover()
  await page.mouse.wheel(0, 100)
  await page.getByRole('option').first().waitFor({ state: 'detached' })
  await press(page, '确认批量映射')
  await said(page, /新增 \d+ 条映射，跳过 0 条/)
  // The connection fails for a while. The form stays open for another try.
  await page.getByRole('button', { name: '编辑' }).first().click()
  await page.getByLabel('备注').fill('已核对')
  backend.misbehave({ method: 'PUT', path: 'laundry/factory/partner/*/mapping/*', how: { gateway: 502 } })
  backend.misbehave({ method: 'GET', path: 'laundry/factory/partner/*/mapping', how: { gateway: 502 } })
  backend.misbehave({ path: 'laundry/factory/partner/*/mapping/options', how: { gateway: 502 } })
  await press(page, '核对并保存')
  await page.locator('.mapping-drawer').getByText(/^网关/).waitFor()
  await press(page, '核对并保存')
  await said(page, '服务映射已保存')
  await closeDrawer(page)

  // A bank transfer is booked only once, and after a lost answer the user is told to check the log.
  const openAccount = async () => {
    await page.getByRole('row').filter({ hasText: '云织干洗连锁' }).getByRole('button', { name: '查看' }).click()
    await card.getByRole('button', { name: '预付账户' }).click()
  }
  await openAccount()
  const noLog = page.getByText('暂无资金流水')
  await noLog.waitFor()
  // A log that was empty is no longer called so when it can't be read again.
  await page.getByRole('tab', { name: '充值记录' }).click()
  backend.misbehave({ path: 'laundry/factory/account/*/log', how: '500-envelope' })
  await page.getByRole('tab', { name: '资金流水' }).click()
  await said(page, '服务器开小差了')
  expect(await noLog.isVisible()).toBe(false)
  await press(page, '重试')
  await noLog.waitFor()
  await press(page, '手动充值')
  await page.getByPlaceholder('最低 1.00').and(page.locator(':focus')).waitFor()
  await type(page, '200')
  await page.getByLabel('入账说明').fill('银行转账')
  // Holding Enter down opens the question, but doesn't confirm it.
  const question = dialog(page, '确认手动入账')
  await page.getByPlaceholder('最低 1.00').focus()
  await page.keyboard.down('Enter')
  await question.getByRole('button', { name: '确认入账' }).and(page.locator(':focus')).waitFor()
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await question.getByRole('button', { name: '取消' }).click()
  const book = async () => {
    await dialog(page, '线下收款手动入账').getByRole('button', { name: '确认入账' }).click()
    await question.getByRole('button', { name: '确认入账' }).click()
  }
  backend.misbehave({ path: 'laundry/factory/account/*/manual-recharge', how: 'lose-answer' })
  await book()
  await said(page, /手动充值结果未知，请核对资金流水后重试/)
  const account = dialog(page, '云织干洗大学城店 · 预付账户')
  await account.getByText('+200.00').waitFor()
  await book()
  await said(page, '手动充值已入账')
  expect(available(partnership.account)).toBe(20_000)

  // Who leaves during the next one, and is back at the account before it is booked, still sees it there.
  await press(page, '手动充值')
  await page.getByPlaceholder('最低 1.00').fill('50')
  await page.getByLabel('入账说明').fill('银行转账')
  const credit = await holdBack(page, /manual-recharge$/)
  await book()
  await page.evaluate(() => history.back())
  await account.waitFor({ state: 'detached' })
  await openScreen(page, '客户')
  await openAccount()
  await account.getByText('+200.00').waitFor()
  await credit()
  await account.getByText('+50.00').waitFor()

  // The store chooses the factory as its default, and keeps what others have changed in its record meanwhile.
  await account.getByRole('button', { name: '关闭此对话框' }).click()
  await changeUser(page, '罗建国', 'chain-owner')
  await openPartners(page)
  await choose(page, '默认合作工厂', '锦川洗涤工厂城东厂区')
  // A choice that wasn't saved is lost with a reload, so it can't be saved for another store.
  await press(page, '刷新')
  await page.getByRole('button', { name: '保存默认工厂' }).and(page.locator(':disabled')).waitFor()
  await choose(page, '默认合作工厂', '锦川洗涤工厂城东厂区')
  state.stores = state.stores.map(one => (one.id === 23 ? { ...one, service_phone: '021-5566 9999' } : one))
  backend.misbehave({ method: 'PUT', path: 'laundry/store/*', how: 'lose-answer' })
  await press(page, '保存默认工厂')
  await press(page, '确定')
  await said(page, '默认合作工厂已保存，后续开单立即生效')
  expect(state.stores.find(({ id }) => id === 23)).toMatchObject({
    default_factory_partner_id: partnership.id,
    service_phone: '021-5566 9999',
  })
  await press(page, '查看价目')
  await page.getByRole('row').filter({ hasText: '羊毛大衣 · 短款' }).first().getByText('¥26.50').waitFor()
  await closeDrawer(page)

  // A coat is sent to the factory, washed and charged at that price.
  const coat = addOrder(state, { services: ['羊毛大衣'], progress: 'paid', store_id: 23 }).items[0]!
  const [owner, worker] = await Promise.all([signIn(backend, 'chain-owner'), signIn(backend, 'factory-worker')])
  const bag = { partner_id: partnership.id, item_ids: [coat.id] }
  const { id } = (await owner<FactoryOrder>('laundry/factory/order', bag)).data
  await owner(`laundry/factory/order/${id}/send`, {})
  const [sheet] = state.factoryOrders.at(-1)!.handovers
  await worker(`laundry/factory/handover/${sheet!.id}/scan`, { qr_code: `L1:S102:${coat.item_code}` })
  await worker('laundry/factory/production/start-ready', { factory_id: 31 })
  await press(page, '刷新')
  await page.getByText('¥223.50').waitFor()
})
