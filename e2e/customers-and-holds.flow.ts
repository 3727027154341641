import { expect, test } from 'vitest'
import { openProgram } from './flow'
import {
  addGarments,
  customerCard,
  holdBack,
  openCounter,
  openScreen,
  press,
  scan,
  screenEntry,
  takeGuest,
  type,
} from './steps'

test('a member is found by number and recharged at the counter, and the next customer is a new member', async () => {
  const { page, backend } = await openProgram({ as: 'chain-manager', size: { width: 1280, height: 672 } })
  const member = backend.state.members.find(({ balance, site_id }) => site_id === 102 && balance !== '0.00')!
  const { balance } = member
  const booked = () => backend.state.recharges.filter(({ member_id }) => member_id === member.member_id).length
  const before = booked()
  await openCounter(page)
  // The catalogue must be there, since without a store nothing can be recharged.
  await page.getByRole('button', { name: '长袖衬衫' }).waitFor()

  // A member's card is scanned. Its Enter comes before the answer to the search.
  await customerCard(page).press('Enter')
  const picker = page.getByRole('dialog', { name: '选择开单顾客' })
  await picker.waitFor()
  await scan(page, member.mobile.slice(-8))
  await customerCard(page).getByText(`余额 ${balance}`).waitFor()

  // A bar code that is scanned into the amount changes nothing, even though everything is confirmed.
  await page.getByRole('button', { name: '充值' }).click()
  const recharge = page.getByRole('dialog', { name: '会员充值登记' })
  const amount = recharge.getByLabel('充值金额（元）')
  await amount.fill('100')
  await recharge.getByText('我已确认门店实际收到 ¥ 100.00').click()
  await amount.focus()
  await scan(page, '6901234567')
  await recharge.getByText('我已确认门店实际收到 ¥ 100.00').waitFor()
  expect([await amount.inputValue(), booked()]).toEqual(['100', before])
  // The same goes for a hanger's number. A click into the field then leaves the amount selected, so typing replaces it.
  await scan(page, '4711')
  await amount.click()
  await type(page, '300')
  await recharge.getByText('我已确认门店实际收到 ¥ 300.00').waitFor()
  expect(booked()).toBe(before)

  // A gateway error hides that the recharge was booked. The second press must not book it again.
  await recharge.getByRole('button', { name: '充 ¥500.00 送 ¥50.00' }).click()
  await recharge.getByText('本次到账：本金 ¥500.00 + 赠送 ¥50.00 = ¥550.00').waitFor()
  await recharge.getByText('我已确认门店实际收到 ¥ 500.00').click()
  backend.misbehave({ method: 'POST', path: 'laundry/member/*/recharge', how: { gateway: 504 } })
  await recharge.getByRole('button', { name: '确认登记并入账' }).click()
  await page.getByRole('alert').first().waitFor()
  await recharge.getByRole('button', { name: '确认登记并入账' }).click()
  await page.getByText('充值登记成功，本金 ¥500.00、赠送 ¥50.00 已到账').waitFor()
  const recharged = (Number(balance) + 550).toFixed(2)
  await customerCard(page).getByText(`余额 ${recharged}`).waitFor()
  expect([booked(), member.balance]).toEqual([before + 1, recharged])

  // A new member is only selected. The customer changes with "确定", and then the basket is emptied.
  await addGarments(page, '长袖衬衫')
  await page.getByRole('tab', { name: '配饰' }).press('Enter')
  await customerCard(page).click()
  await picker.getByRole('button', { name: '新增会员' }).click()
  const newMember = page.getByRole('dialog', { name: '新增会员' })
  await newMember.getByText('普通会员（无折扣）').waitFor()
  await newMember.getByLabel('姓名').fill('沈知夏')
  await newMember.getByLabel('手机号').fill('13912345678')
  await page.keyboard.press('Enter')
  await page.getByText('会员已新增').waitFor()
  expect(await customerCard(page).innerText()).toContain(member.mobile)
  await picker.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '继续切换' }).click()
  await customerCard(page).getByText('13912345678').waitFor()
  await page.getByText('还没有选择衣物').waitFor()
  // The categories start with the first one again, which had been scrolled out of view.
  await expect
    .poll(() => page.getByRole('tab', { name: '上衣' }).evaluate(tab => tab.parentElement?.scrollLeft))
    .toBe(0)
})

test('arrow keys keep the marked member in view, and on a slow connection the latest choice counts', async () => {
  const { page, backend } = await openProgram({ as: 'chain-manager', size: { width: 1280, height: 672 } })
  const [first, second, third] = backend.state.members.filter(({ site_id }) => site_id === 102)
  await openCounter(page)
  await customerCard(page).press('Enter')
  const search = page.getByLabel('搜索会员')
  await search.fill('13')
  await page
    .getByRole('option', { name: /^\S+ 13/ })
    .nth(9)
    .waitFor()
  for (let row = 0; row < 10; row++) await search.press('ArrowDown')
  const marked = page.locator(`#${await search.getAttribute('aria-activedescendant')}`)
  await expect
    .poll(() =>
      marked.evaluate(row => {
        const { x, bottom } = row.getBoundingClientRect()
        return row.contains(document.elementFromPoint(x + 20, bottom - 5))
      }),
    )
    .toBe(true)

  const findAll = await holdBack(page, /laundry\/member\?/)
  await search.fill(first!.mobile)
  await search.press('Enter')
  await search.fill(second!.mobile)
  // Until the search is answered, the members of the former search can't be chosen.
  await page.locator('#found-members li').first().click({ force: true })
  await press(page, '确定')
  const showPrices = await holdBack(page, /price\/catalog/)
  await findAll()
  await customerCard(page).getByText(second!.mobile).waitFor()
  await search.fill(third!.mobile)
  await search.press('Enter')
  await customerCard(page).getByText(third!.mobile).waitFor()
  await showPrices()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  expect(await customerCard(page).innerText()).toContain(third!.mobile)

  // A press on a member leaves the cursor in the search field, so Enter takes them.
  await customerCard(page).click()
  await search.fill(first!.mobile)
  await page.getByRole('option', { name: first!.mobile }).click()
  await page.keyboard.press('Enter')
  await customerCard(page).getByText(first!.mobile).waitFor()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  // A member without a number is shown by name.
  second!.mobile = ''
  await customerCard(page).click()
  await search.fill(second!.member_no)
  await search.press('Enter')
  await customerCard(page).getByText(second!.nickname).waitFor()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  // A search that is answered late must not close the form for a new member.
  await customerCard(page).click()
  const findFirst = await holdBack(page, /laundry\/member\?.*keyword/)
  await search.fill(first!.mobile)
  await search.press('Enter')
  await press(page, '新增会员')
  await page.getByLabel('姓名').fill('沈知夏')
  await findFirst()
  expect(await page.getByLabel('姓名').inputValue()).toBe('沈知夏')
  expect(await customerCard(page).innerText()).toContain(second!.nickname)
})

test('a held order survives a restart, is restored at current prices and becomes an order', async () => {
  const program = await openProgram({ as: 'chain-manager' })
  const { backend } = program
  let { page } = program
  await openCounter(page)

  for (const mobile of ['13700000001', '13700000002']) {
    await takeGuest(page, mobile, '张女士')
    await addGarments(page, '法兰绒衬衫')
    // The mouse's back button and the navigation's 挂单 ask before the basket is lost.
    await page.evaluate(() => history.back())
    await press(page, '留下')
    await screenEntry(page, '挂单').click()
    await press(page, '留下')
    await page.getByLabel('订单操作').getByRole('button', { name: '挂单' }).click()
    await customerCard(page).getByText('选择会员 / 散客开单').waitFor()
  }

  page = await program.restart()
  await openScreen(page, '挂单')
  const row = (mobile: string) => page.getByRole('row').filter({ hasText: mobile })
  const showDeleted = await holdBack(page, /order\/hold\/\d+$/, { times: 1 })
  await row('13700000002').getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).last().click()
  // A hold that is opened while another one is being deleted stays open.
  await row('13700000001').getByRole('button', { name: '查看' }).click()
  const detail = page.getByRole('dialog', { name: '挂单详情' })
  await detail.getByText('法兰绒衬衫（1件）').waitFor()
  await showDeleted()
  await page.getByText('挂单已删除').waitFor()
  await detail.getByRole('button', { name: '关闭', exact: true }).click()
  await row('13700000002').waitFor({ state: 'hidden' })

  const shirt = backend.state.catalogues.get(102)?.services.find(({ service_name }) => service_name === '法兰绒衬衫')
  for (const rule of shirt!.variants.flatMap(({ prices }) => prices)) rule.price = '31.00'
  // Lists that were empty may come back as null.
  const [garment] = backend.state.holds.at(-2)!.draft.items
  Object.assign(garment!, { extra_ids: null, attribute_ids: { ...garment!.attribute_ids, stain: null } })
  // While the hold is being restored, no other customer can be chosen for its garments.
  const showStores = await holdBack(page, /store\/access/)
  await row('13700000001').getByRole('button', { name: '恢复开单' }).click()
  await customerCard(page).waitFor()
  await page.keyboard.press('Enter')
  await showStores()
  await page.getByText('金额已按当前价目表刷新').waitFor()
  await customerCard(page).getByText('13700000001').waitFor()
  await page.getByRole('button', { name: '收款　¥31.00' }).click()
  await page.getByRole('button', { name: '登记收款 ¥31.00' }).click()
  await page.getByText('订单已创建，收款记录已保存').waitFor()
  const [restored, deleted] = backend.state.holds.slice(-2)
  expect([restored?.status, deleted?.status]).toEqual(['CONVERTED', 'DELETED'])
  expect(backend.state.orders.at(-1)).toMatchObject({ order_no: restored?.order_no, paid_amount: '31.00' })

  // The next guest only gives a number that belongs to no member. Nothing of the former guest is kept with it.
  await page.getByRole('button', { name: '完成开单，稍后拍照，继续开单' }).click()
  await customerCard(page).press('Enter')
  await page.getByRole('tab', { name: '选择会员' }).click()
  await page.getByLabel('搜索会员').fill('13700000003')
  await page.getByText('未找到匹配会员').waitFor()
  await page.getByRole('tab', { name: '散客开单' }).click()
  await page.getByLabel('散客手机号').and(page.locator(':focus')).waitFor()
  // A press on the tab that is open leaves the cursor in its field.
  await page.getByRole('tab', { name: '散客开单' }).click()
  await page.keyboard.press('Enter')
  await customerCard(page).getByText('13700000003 · 散客').waitFor()
  expect(await customerCard(page).innerText()).toContain('散客（散客）')

  // A search that is answered late neither selects its member, nor replaces the number that was typed meanwhile.
  const member = backend.state.members.find(({ site_id }) => site_id === 102)!
  await customerCard(page).click()
  for (const [searched = '', typed = ''] of [
    [member.mobile, '13700000004'],
    ['13700000005', '13700000006'],
  ]) {
    await page.getByRole('tab', { name: '选择会员' }).click()
    await page.getByRole('option').first().waitFor()
    const answer = await holdBack(page, /laundry\/member\?/)
    await page.getByLabel('搜索会员').fill(searched)
    await page.getByLabel('搜索会员').press('Enter')
    await page.getByRole('tab', { name: '散客开单' }).click()
    await page.getByLabel('散客手机号').fill(typed)
    await answer()
  }
  await page.getByLabel('散客手机号').press('Enter')
  await customerCard(page).getByText('13700000006 · 散客').waitFor()
})
