import { expect, test } from 'vitest'
import { everybodysPassword } from '../dev/backend/accounts/accounts'
import { openProgram } from './flow'
import { addGarments, customerCard, hasCursor, openCounter, press, redeem, scan, takeGuest, type } from './steps'

/** Milliseconds in which the checkout takes no Enter after it has opened, since nobody can have read it yet. */
const reading = 350
test('a clerk takes the money of a guest and of a member', async () => {
  const size = { width: 1366, height: 768 }
  const { page, backend } = await openProgram({ as: 'chain-clerk', motion: true, size })
  expect(await page.evaluate(() => ({ width: outerWidth, height: outerHeight }))).toEqual(size)
  const { orders, catalogues } = backend.state
  const before = orders.length
  const shirt = catalogues.get(102)!.services.find(({ service_name }) => service_name === '短袖衬衫')!
  shirt.service_name = '衬衫（短袖）'
  await press(page, '稍后绑定')
  await openCounter(page)
  expect(await page.getByRole('button', { name: '改价' }).isDisabled()).toBe(true)

  await takeGuest(page, '13600000001')
  // A quick clerk adds the first garment while the customer's dialog still fades.
  const search = page.getByLabel('搜索服务项目名称')
  await type(page, 'Po')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Control+Enter')
  await page.getByText('已选 1 件').waitFor()
  // 衬衫 means 衬衫（短袖）, though 长袖衬衫 comes first.
  await addGarments(page, '衬衫', '真丝衬衫')
  // A label that is scanned by mistake ends with Enter, too, and must not press the focused button.
  await page.getByRole('button', { name: '减少真丝衬衫' }).focus()
  await scan(page, 'L1:VF7LDX:LI8X4K2M9P7Q')
  // With a search that finds nothing, Ctrl + Enter clears the search and doesn't open the checkout. Words that are
  // typed into the open checkout don't book the payment either.
  await search.fill('风衣')
  await page.keyboard.press('Control+Enter')
  await expect.poll(() => search.inputValue()).toBe('')
  await page.keyboard.press('Control+Enter')
  // Enter books no payment after the checkout was closed, even while it is still sliding away.
  const checkout = page.getByRole('dialog', { name: '收款登记' })
  await page.waitForTimeout(reading)
  await checkout.getByRole('button', { name: '关闭' }).click()
  await page.keyboard.press('Enter')
  await checkout.waitFor({ state: 'hidden' })
  await page.keyboard.press('Control+Enter')
  // If "未付款开单" fails, it has the cursor again: the next Enter must not take the money instead. It does so as soon as
  // the customer wants to pay after all.
  backend.misbehave({ method: 'POST', path: 'laundry/order', how: { refuse: '系统繁忙' } })
  await press(page, '未付款开单')
  await page.getByText('系统繁忙').waitFor()
  const unpaid = page.getByRole('button', { name: '未付款开单' })
  await hasCursor(unpaid)
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await hasCursor(page.locator('body'))
  // The customer may also pay by the method that is chosen already.
  await unpaid.focus()
  await press(page, '现金')
  await hasCursor(page.locator('body'))
  await page.waitForTimeout(reading)
  await checkout.getByRole('button', { name: /^登记收款/ }).focus()
  await type(page, 'fengyi')
  await page.keyboard.press('Enter')
  await scan(page, '4711')
  await page.waitForTimeout(reading)
  // Enter books no payment either if it answers the question whether to leave.
  await page.evaluate(() => history.back())
  await page.getByRole('dialog', { name: '离开当前页面' }).locator(':focus').press('Enter')
  await press(page, '留下')
  await page.waitForTimeout(reading)
  expect(orders).toHaveLength(before)
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: '收款登记成功' }).waitFor()
  expect(orders.slice(before)).toMatchObject([
    { item_count: 3, pay_status: 'PAID', payments: [{ pay_type: 'CASH', amount: '65.00' }] },
  ])
  await press(page, '完成开单，稍后拍照，继续开单')

  // For the next order the cursor is on the customer's card, since the customer is chosen first.
  await customerCard(page).and(page.locator(':focus')).waitFor()
  await page.keyboard.press('Enter')
  await page.getByRole('tab', { name: '选择会员' }).click()
  const { balance } = backend.state.members.find(({ mobile }) => mobile === '18600000369')!
  await page.getByLabel('搜索会员').fill('18600000369')
  await press(page, '确定')
  await page.getByRole('button', { name: '18600000369' }).waitFor()
  await addGarments(page, '长袖衬衫', '真丝衬衫')
  await redeem(page, '衬衫十次卡', '会员日 85 折券')
  // If the coupons can't be read again, the chosen one can't be removed by mistake.
  backend.misbehave({ path: 'laundry/order/eligible-coupons', how: '500-empty' })
  await press(page, /^优惠券/)
  const coupons = page.getByRole('dialog', { name: '选择优惠券' })
  await coupons.getByRole('button', { name: '重试' }).waitFor()
  expect(await coupons.getByRole('button', { name: '确认使用' }).isDisabled()).toBe(true)
  await coupons.getByRole('button', { name: '关闭' }).click()
  await coupons.waitFor({ state: 'hidden' })
  await page.keyboard.press('Control+Enter')
  await page.getByText('¥ 25.84').waitFor()
  await press(page, '组合支付')
  await page.getByRole('button', { name: '2', exact: true }).click()
  // If two neighbouring keys are pressed quickly, the browser reports the second press as a double click.
  await page.getByRole('button', { name: '0', exact: true }).hover()
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  await scan(page, '6901234567892')
  await page.waitForTimeout(reading)
  await page.keyboard.press('Enter')
  await page.getByText('余额 ¥20.00').waitFor()
  await press(page, '现金')
  await type(page, '5')
  // The second click of a double one doesn't add the rest, which is paid in another way.
  await page.getByRole('button', { name: '加入本笔' }).dblclick()
  await press(page, '支付宝')
  await press(page, '加入本笔')
  // After a click on "移除", Enter adds the next payment, and doesn't remove another one.
  await checkout.getByRole('button', { name: '移除' }).first().click()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await page.waitForTimeout(reading)
  await page.keyboard.press('Enter')
  await page.getByText('应收金额已分配，可直接登记。').waitFor()
  await press(page, '登记收款 ¥25.84')
  await page.getByRole('dialog', { name: '收款登记成功' }).waitFor()
  expect(orders.slice(before + 1)).toMatchObject([
    {
      member_id: 102009,
      payable_amount: '35.74',
      pay_status: 'PAID',
      payments: [
        { pay_type: 'MARKETING_PREPAID', amount: '9.90' },
        { pay_type: 'CASH', amount: '5.00' },
        { pay_type: 'ALIPAY', amount: '0.84' },
        { pay_type: 'BALANCE', amount: '20.00' },
      ],
    },
  ])
  await page.getByText(`余额 ${(Number(balance) - 20).toFixed(2)}`).waitFor()
})

test('an owner lowers a price, and a gateway error leads to no second order and no second payment', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { backend } = program
  let { page } = program
  const { orders } = backend.state
  const before = orders.length
  await openCounter(page)
  await takeGuest(page, '13600000002')

  await addGarments(page, '长袖衬衫', '真丝衬衫')
  await press(page, /^改价$/)
  await page.getByLabel('改后整单应付').fill('50')
  await page.getByText('请选择改价原因').click()
  await page.getByRole('option', { name: '抹零' }).click()
  await press(page, '确认改价')
  await page.getByText('已设置人工优惠 ¥3.00').waitFor()

  backend.misbehave({ method: 'POST', path: 'laundry/order', how: { gateway: 504 } })
  await press(page, '收款　¥50.00')
  await press(page, '登记收款 ¥50.00')
  await page.getByText('开单没有收到答复，请先到订单管理查找，勿重复开单').waitFor()
  await press(page, '登记收款 ¥50.00')
  const question = page.getByRole('dialog', { name: '订单可能已创建' })
  await question.getByText(/\d{4}-\d\d-\d\d \d\d:\d\d 开单没有收到服务器的答复/).waitFor()
  await page.waitForTimeout(reading)
  await page.keyboard.press('Enter')
  await press(page, '暂不开单')
  expect(orders.slice(before)).toMatchObject([{ payable_amount: '50.00', payments: [] }])

  await page.getByRole('dialog', { name: '收款登记' }).getByRole('button', { name: '关闭' }).click()
  await press(page, '清空')
  await press(page, '清空订单')
  await page.getByText('还没有选择衣物').waitFor()
  // When nothing answers, people start the program again. It still says so.
  page = await program.restart()
  await page.getByText('开单没有收到答复，请先到订单管理查找，勿重复开单').waitFor()
  await openCounter(page)
  await takeGuest(page, '13600000002')
  await addGarments(page, '短袖衬衫')
  backend.misbehave({ path: 'laundry/order/*/payment/record', how: { gateway: 504 } })
  backend.misbehave({ path: 'laundry/order/*/payment', how: '500-empty' })
  await press(page, '收款　¥13.00')
  await press(page, '登记收款 ¥13.00')
  await page.getByText('登记结果待核对，请点击重试登记').waitFor()
  await page.locator('#close-window').click()
  await program.dialog.getByText(`订单 ${orders.at(-1)?.order_no} 已创建，收款未完成登记`).waitFor()
  await program.answerDialog('留下')
  // The cursor is where it was, not on the window's button.
  await page.waitForTimeout(reading)
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: '收款登记成功' }).waitFor()
  expect(orders.slice(before + 1)).toMatchObject([{ paid_amount: '13.00', payments: [{ pay_type: 'WECHAT' }] }])
  await press(page, '完成开单，稍后拍照，继续开单')
  await hasCursor(customerCard(page))

  // Whoever forgets to choose the next customer reads for whom the garments are, until they are paid.
  const forWhom = page.getByText('仍在为上一单的顾客“散客 13600000002”开单')
  await addGarments(page, '短袖衬衫')
  // The price rises while the customer waits.
  const services = backend.state.catalogues.get(102)?.services ?? []
  const prices = services.flatMap(({ variants }) => variants.flatMap(variant => variant.prices))
  for (const price of prices) price.price = '14.00'
  await press(page, '收款　¥13.00')
  await forWhom.waitFor()
  await press(page, '登记收款 ¥13.00')
  await page.getByRole('dialog', { name: '收款登记成功' }).waitFor()
  await forWhom.waitFor({ state: 'hidden' })
  await page.getByText('应收金额由 ¥13.00 变为 ¥14.00，请核对实收金额').waitFor()
  await press(page, '完成开单，稍后拍照，继续开单')
  await hasCursor(customerCard(page))

  // The login ends after the order was created, but before its payment is booked.
  await addGarments(page, '真丝衬衫')
  backend.misbehave({ path: 'laundry/order/*/payment/record', how: '401-envelope' })
  // By now the counter shows the new price.
  await press(page, '收款　¥14.00')
  await press(page, /^登记收款/)
  await page.getByRole('textbox', { name: '账号' }).waitFor()
  const unpaid = `订单 ${orders.at(-1)?.order_no} 已创建，收款未完成登记`
  await page.getByText(unpaid).waitFor()
  expect(orders.slice(before + 2)).toMatchObject([{ paid_amount: '14.00' }, { payments: [] }])
  page = await program.restart()
  await page.getByPlaceholder('请输入账号', { exact: true }).fill('chain-owner')
  await page.getByPlaceholder('请输入登录密码').fill(everybodysPassword)
  await page.keyboard.press('Enter')
  await page.getByText(unpaid).waitFor()
})
