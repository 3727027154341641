import { expect, test } from 'vitest'
import { signForReturns } from '../dev/backend/factoryFloor/dispatch'
import { addOrder } from '../dev/backend/orders/addOrder'
import { partnershipOf } from '../dev/backend/partnerships/partnerships'
import { available, bookRecharge } from '../dev/backend/partnerships/prepaidAccounts'
import { signIn } from '../dev/backend/signIn'
import { openProgram } from './flow'
import { openScreen, scan } from './steps'

test('twelve coats go through the factory: one is late, one waits for money, each is paid once and comes back', async () => {
  const { page, backend } = await openProgram({ as: 'factory-worker' })
  const { state } = backend
  // Nothing else waits on the floor.
  for (const { items } of state.factoryOrders) {
    for (const { garment } of items)
      if (garment.factory_status === 'FACTORY_RECEIVED') garment.factory_status = 'ABNORMAL'
  }
  const order = addOrder(state, { services: Array<string>(12).fill('羊毛大衣'), progress: 'factory' })
  const [extra] = addOrder(state, { services: ['羊毛大衣'], progress: 'paid' }).items
  const codes = order.items.map(({ item_code }) => `L1:S102:${item_code}`)
  const bag = state.factoryOrders.find(({ items }) => items.some(({ garment }) => garment === order.items[0]))!
  const { account } = partnershipOf(state, bag.partner_id)!
  const price = Number(bag.items[0]!.settlement_price) * 100
  const count = (status: string) => order.items.filter(({ factory_status }) => factory_status === status).length
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click()
  const says = (text: string) => page.getByText(text, { exact: true }).last().waitFor()

  await openScreen(page, '入厂')
  await page.getByText(`当前批次：${bag.handovers[0]!.handover_no}`).waitFor()
  for (const code of [...codes.slice(0, 11), `L1:S102:${extra!.item_code}`]) await scan(page, code)
  await page.getByRole('status').filter({ hasText: '额外衣物' }).waitFor()
  await press('完成本批次入厂')
  await press('确认完成')
  await says('盘点完成，发现 2 件交接差异')

  // Five by their labels and one by hand, the rest with one press.
  await openScreen(page, '加工')
  await press('扫码组批')
  await page.getByLabel('衣物码').and(page.locator(':focus')).waitFor()
  await scan(page, codes[0]!)
  await page.getByText('已选 1 件').waitFor()
  await page.getByLabel(order.items[5]!.item_code).click()
  for (const code of codes.slice(1, 5)) await scan(page, code)
  backend.misbehave({ path: 'laundry/factory/production', method: 'POST', how: 'lose-answer' })
  await press('创建批次')
  await says('生产批次已创建')
  await press('开始加工')
  account.moves.push({
    type: 'ADJUST',
    change: 10 * price - available(account),
    biz_no: '',
    remark: '',
    create_time: 0,
  })
  backend.misbehave({ path: 'laundry/factory/production/*/start', how: 'lose-answer' })
  await press('确定')
  await says('成功开始 6 件，阻塞 0 件')
  await press('完成加工')
  await press('确定')
  await says('生产批次已完成')
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  backend.misbehave({ path: 'laundry/factory/production/start-ready', how: { lostThenDone: 1500 } })
  await press('一键开工（最多200件）')
  await says('已开工 4 件，1 件因账户或状态问题未开工')
  expect(available(account)).toBe(0)
  const recharge = { recharge_no: 'CZ1', transaction_no: '', remark: '', amount: 2 * price }
  bookRecharge(account, recharge, Date.now() / 1000)
  await press('重试阻塞衣物')
  await press('确定')
  await says('成功开始 1 件，阻塞 0 件')
  await press('完成加工')
  await press('确定')
  await page.getByRole('dialog').getByText('已完成').first().waitFor()
  expect([available(account), count('FACTORY_PROCESSING')]).toEqual([price, 11])
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  await openScreen(page, '出厂')
  await press('切换加工单')
  await page.getByLabel('搜索待出厂加工单').fill(bag.factory_order_no)
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: bag.factory_order_no }).first().click()
  await page.getByText('尚待核验 11 件').waitFor()
  await page.getByLabel('扫描出厂衣物二维码').and(page.locator(':focus')).waitFor()
  for (const code of codes.slice(0, 11)) await scan(page, code)
  await press('确认 11 件出厂')
  await page.getByRole('dialog').getByRole('button', { name: '确认出厂' }).click()
  await says('11 件衣物已出厂，回店交接单已生成')

  signForReturns(state)
  expect(count('STORE_RECEIVED')).toBe(11)
  const clerk = await signIn(backend, 'chain-clerk')
  const ready = await clerk(`laundry/order/item/${order.items[0]!.id}/ready`, { manual_override: 1, remark: '挂满' })
  expect([ready.msg, order.order_status]).toEqual(['操作成功', 'PARTIAL_READY'])
})
