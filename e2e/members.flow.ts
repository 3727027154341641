import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { changeBalance } from '../dev/backend/members/balance'
import type { Program } from './program'
import { openProgram } from './flow'
import { addGarments, customerCard, hasCursor, holdBack, openCounter, openScreen, press, redeem, type } from './steps'

const openMembers = (page: Page) => openScreen(page, '会员')

/** Types into the search, where the cursor has to be. */
async function find(page: Page, mobile: string): Promise<void> {
  await page.getByLabel('搜索会员').and(page.locator(':focus')).waitFor()
  await type(page, mobile)
  await page.keyboard.press('Enter')
  await hero(page).getByText(mobile).waitFor()
}

const hero = (page: Page) => page.locator('.detail > header')
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click()
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })

/** Active members of the chain who have a name. */
const regulars = ({ backend: { state } }: Program) =>
  state.members.filter(({ site_id, status, nickname }) => site_id === 102 && status === 1 && nickname)

const topUp = { from_type: 'recharge', from_type_name: '充值', memo: '', create_time: Date.now() / 1000 }
const plus = (balance: string, more: number) => (Number(balance) + more).toFixed(2)

test('an owner recharges a member, sells and refunds a card, gives a coupon and corrects the balance', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { page, backend } = program
  const member = regulars(program).find(
    ({ member_id }) => !backend.state.cards.some(card => card.member_id === member_id) && member_id % 2 === 0,
  )!
  await openMembers(page)
  await find(page, member.mobile)

  // Another till recharges the member meanwhile.
  changeBalance(backend.state, member, 20_00, topUp)
  const { balance } = member
  await press(page, '充值')
  await dialog(page, '会员充值登记').getByText(`当前余额 ¥ ${balance}`).waitFor()
  await press(page, '充 ¥500.00 送 ¥50.00')
  await page.getByText('我已确认门店实际收到 ¥ 500.00').click()
  await press(page, '确认登记并入账')
  await page.getByText('充值登记成功，本金 ¥500.00、赠送 ¥50.00 已到账').waitFor()
  await hero(page)
    .getByText(`¥ ${plus(balance, 550)}`)
    .waitFor()

  await tab(page, '卡项信息')
  await page.getByText('暂无单次权益或次卡').waitFor()
  for (const [card, paid] of [
    ['衬衫十次卡', '198.00'],
    ['冬衣尊享卡', '480.00'],
  ] as const) {
    const showCards = await holdBack(page, /card\/options/, { times: 1 })
    await press(page, '开通卡项')
    // Typed, but not chosen: the first card isn't sold in its place, even if the cards are read only afterwards. The list
    // is closed with a press beside the dialog.
    await page.getByRole('combobox', { name: '卡项活动' }).fill(card)
    await page.mouse.click(8, 400)
    await showCards()
    await page.getByText('我已确认门店实际收到 ¥ 0.00').waitFor()
    await page.getByRole('combobox', { name: '卡项活动' }).click()
    await page.getByRole('option', { name: card }).click()
    await page.getByRole('spinbutton', { name: '购买份数' }).fill('2')
    await page.getByText(`我已确认门店实际收到 ¥ ${paid}`).click()
    await press(page, '确认登记并开通')
    await page.getByRole('cell', { name: card }).waitFor()
  }
  const shirts = backend.state.cards.find(card => card.member_id === member.member_id)!
  shirts.remaining_quantity--
  await page.getByRole('row', { name: '衬衫十次卡' }).getByRole('button', { name: '登记退款' }).click()
  await page.getByText('当前卡项或门店不能登记退款').waitFor()
  shirts.remaining_quantity++
  // The dialog doesn't open while the cards can't be read, and the next press finds the button free.
  backend.misbehave({ path: 'laundry/member/*/card', how: 'lose-answer' })
  await page.getByRole('row', { name: '冬衣尊享卡' }).getByRole('button', { name: '登记退款' }).click()
  await page.getByText('网络连接失败').waitFor()
  await page.getByRole('row', { name: '冬衣尊享卡' }).getByRole('button', { name: '登记退款' }).click()
  await page.getByLabel('退款原因').fill('顾客改变主意')
  await page.getByText('我已确认门店已实际退回全部款项').click()
  await press(page, '确认登记退款')
  await page.getByRole('row', { name: '冬衣尊享卡' }).getByText('已退款').waitFor()

  await tab(page, '优惠券')
  await press(page, '人工发券')
  // A coupon is typed, but not chosen. The first one isn't given in its place.
  await page.getByRole('combobox', { name: '优惠券' }).fill('会员日')
  await page.keyboard.press('Tab')
  await press(page, '确认发券')
  await page.getByText('请选择优惠券').waitFor()
  await page.getByRole('combobox', { name: '优惠券' }).click()
  await page.getByRole('option', { name: '会员日 85 折券' }).click()
  await press(page, '确认发券')
  await page.getByRole('row', { name: '会员日 85 折券' }).getByText('可使用').waitFor()

  await tab(page, '余额明细')
  await press(page, '调整余额')
  await page.getByLabel('调整金额（元）').fill('50.5')
  await page.getByText(`调整后余额：¥ ${plus(balance, 499.5)}`).waitFor()
  await page.getByLabel('调整说明').fill('重复入账')
  await page.getByText('我已核对会员、金额和调整方向').click()
  await press(page, '确认调整')
  await page.getByRole('row', { name: '业务补录：重复入账' }).getByText('¥ -50.50').waitFor()

  await tab(page, '基本信息')
  await press(page, '编辑')
  // A double click on a day doesn't open the calendar again.
  await page.getByPlaceholder('请选择生日').click()
  const day = page.locator('td.available').last()
  await day.dblclick()
  await day.waitFor({ state: 'hidden' })
  await dialog(page, '编辑会员资料').getByLabel('姓名').fill('沈知夏')
  await dialog(page, '编辑会员资料').getByLabel('洗护备注').fill('羊绒不脱水')
  await press(page, '保存资料')
  await hero(page).getByText('沈知夏').waitFor()
  expect(member).toMatchObject({ balance: plus(balance, 499.5), nickname: '沈知夏', laundry_remark: '羊绒不脱水' })

  await openCounter(page)
  await customerCard(page).press('Enter')
  await page.getByLabel('搜索会员').fill(member.mobile)
  await page.keyboard.press('Enter')
  await customerCard(page).getByText(member.balance).waitFor()
  await addGarments(page, '长袖衬衫', '真丝衬衫')
  await redeem(page, '衬衫十次卡', '会员日 85 折券')
  await page.keyboard.press('Control+Enter')
  await press(page, '现金')
  await press(page, /^登记收款/)
  await dialog(page, '收款登记成功').waitFor()
  const { state } = backend
  expect([state.cards.find(card => card.member_id === member.member_id), state.memberCoupons.at(-1)]).toMatchObject([
    { remaining_quantity: 19 },
    { status: 'USED' },
  ])
})

test('even if answers are late or lost, the member that the dialog shows is recharged once', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { page, backend } = program
  const [first, second] = regulars(program).filter(({ balance }) => balance !== '0.00') as [
    ReturnType<typeof regulars>[0],
    ReturnType<typeof regulars>[0],
  ]
  const before = [first.balance, second.balance] as const
  await openMembers(page)
  await find(page, first.mobile)

  // Until the search for the next member is answered, the clerk can neither choose nor recharge one of before.
  const showNext = await holdBack(page, /laundry\/member\?/)
  await type(page, second.mobile)
  await page.keyboard.press('Enter')
  await page.locator('.rows button').first().click({ force: true })
  await hero(page).locator('button').click({ force: true })
  await showNext()
  await hero(page).getByText(second.mobile).waitFor()
  expect(await page.getByRole('dialog').count()).toBe(0)
  await press(page, '充值')
  await dialog(page, '会员充值登记').getByText(second.mobile).waitFor()
  await page.getByLabel('充值金额（元）').fill('100')
  await page.getByText('我已确认门店实际收到 ¥ 100.00').click()
  backend.misbehave({ method: 'POST', path: 'laundry/member/*/recharge', how: 'lose-answer' })
  await press(page, '确认登记并入账')
  await page.getByText('充值可能已入账，请直接在本窗口重试').waitFor()
  await press(page, '确认登记并入账')
  await page.getByText('充值登记成功，会员余额已增加 ¥ 100.00').waitFor()
  expect([first.balance, second.balance]).toEqual([before[0], plus(before[1], 100)])
  await hero(page)
    .getByText(`¥ ${plus(before[1], 100)}`)
    .waitFor()

  // A record that was read before the correction arrives after it, and must not replace the new balance.
  const showEarlier = await holdBack(page, /laundry\/member\/\d+$/, { answered: true, times: 1 })
  await page.getByRole('button', { name: second.mobile }).click()
  await tab(page, '余额明细')
  await press(page, '调整余额')
  await page.getByLabel('调整金额（元）').fill('1')
  await page.getByLabel('调整说明').fill('多收一元')
  await page.getByText('我已核对会员、金额和调整方向').click()
  backend.misbehave({ method: 'POST', path: 'laundry/member/*/balance-adjustment', how: 'lose-answer' })
  await press(page, '确认调整')
  await page.getByText('余额可能已调整').waitFor()
  // Another till recharges the member before the second try, which returns the answer of the first one.
  changeBalance(backend.state, second, 20_00, topUp)
  await press(page, '确认调整')
  await page.getByText('扣减余额 ¥ 1.00 成功').waitFor()
  const balance = hero(page).getByText(`¥ ${plus(before[1], 119)}`)
  await balance.waitFor()
  await showEarlier()
  expect(await balance.isVisible()).toBe(true)

  // The clerk gives up after a lost answer. The tab then shows that the card exists.
  await tab(page, '卡项信息')
  const cards = backend.state.cards.length
  await press(page, '开通卡项')
  await page.getByText('我已确认门店实际收到 ¥ 99.00').click()
  backend.misbehave({ method: 'POST', path: 'laundry/member/*/card', how: 'lose-answer' })
  await press(page, '确认登记并开通')
  await page.getByText('卡项可能已开通').waitFor()
  await press(page, '取消')
  await page.getByRole('cell', { name: backend.state.cards.at(-1)!.entitlement_no }).waitFor()
  expect(backend.state.cards).toHaveLength(cards + 1)

  // The clerk leaves during a recharge, and registers it twice more. The first try is refused, the second one booked,
  // and the third one isn't.
  const recharge = async () => {
    await press(page, '充值')
    await page.getByLabel('充值金额（元）').fill('100')
    await page.getByText('我已确认门店实际收到 ¥ 100.00').click()
    await press(page, '确认登记并入账')
  }
  backend.misbehave({ method: 'POST', path: 'laundry/member/*/recharge', how: { refuse: '系统繁忙' } })
  const refuse = await holdBack(page, /recharge$/, { times: 1 })
  await recharge()
  for (let again = 0; again < 2; again++) {
    await page.evaluate(() => history.back())
    await dialog(page, '会员充值登记').waitFor({ state: 'detached' })
    await openMembers(page)
    await find(page, second.mobile)
    await recharge()
  }
  await refuse()
  await page.getByText('充值可能已入账，本次未重复登记，请先核对记录').waitFor()
  await hero(page)
    .getByText(`¥ ${plus(before[1], 219)}`)
    .waitFor()
  expect(second.balance).toBe(plus(before[1], 219))

  // If the clerk comes back before the recharge is booked, the balance is updated afterwards. The late message says whose
  // it is: the next member's recharge may be open.
  const book = await holdBack(page, /recharge$/, { times: 1 })
  await recharge()
  await page.evaluate(() => history.back())
  await dialog(page, '会员充值登记').waitFor({ state: 'detached' })
  await openMembers(page)
  await find(page, second.mobile)
  await Promise.all([page.getByText(`${second.mobile}：充值登记成功`).waitFor(), book()])
  await hero(page)
    .getByText(`¥ ${plus(before[1], 319)}`)
    .waitFor()

  // The login ends, and takes the screen along. The clerk has the money, so a reminder names the member.
  backend.misbehave({ method: 'POST', path: 'laundry/member/*/recharge', how: '401-envelope' })
  await recharge()
  await page.getByText(`${second.mobile}：会员充值登记失败，登录已失效`).waitFor()
})

test('a clerk serves members, but cannot change their balance', async () => {
  const program = await openProgram({ as: 'chain-clerk' })
  const { page, backend } = program
  await press(page, '稍后绑定')
  await openMembers(page)
  await page.getByLabel('搜索会员').fill('查无此人')
  await page.keyboard.press('Enter')
  await press(page, '清除筛选')
  await find(page, regulars(program).at(-1)!.mobile)
  await tab(page, '余额明细')
  await page.getByRole('columnheader', { name: '变动后余额' }).waitFor()
  expect(await page.getByRole('button', { name: '调整余额' }).count()).toBe(0)

  // The member is created after the answer was given up. The second try finds her, and isn't refused.
  await press(page, '新增会员')
  await dialog(page, '新增会员').getByLabel('手机号').fill('13900001111')
  await dialog(page, '新增会员').getByLabel('姓名').fill('林小满')
  backend.misbehave({ method: 'POST', path: 'laundry/member', how: 'lost-then-done' })
  await press(page, '确认新增')
  await page.getByText('网络连接失败').waitFor()
  await backend.catchUp()
  await press(page, '确认新增')
  await page.getByText('会员已新增').waitFor()
  await hasCursor(page.getByRole('button', { name: '新增会员' }))
  // The new member is shown, so that the next recharge is for her.
  await hero(page).getByText('林小满').waitFor()

  // If the clerk goes on without waiting, the late answer changes neither the chosen customer nor the search.
  const answerLate = await holdBack(page, /laundry\/member$/)
  await press(page, '新增会员')
  await dialog(page, '新增会员').getByLabel('手机号').fill('13900002222')
  await dialog(page, '新增会员').getByLabel('姓名').fill('何小寒')
  await press(page, '确认新增')
  await press(page, '取消')
  const next = regulars(program)[0]!.mobile
  await page.getByLabel('搜索会员').fill(next)
  await page.keyboard.press('Enter')
  await hero(page).getByText(next).waitFor()
  await page.getByLabel('搜索会员').fill('138')
  await answerLate()
  expect(await page.getByLabel('搜索会员').inputValue()).toBe('138')
  await hero(page).getByText(next).waitFor()
})
