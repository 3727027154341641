import { expect, test } from 'vitest'
import { addBatch, cancelBatch, candidates } from '../dev/backend/factoryFloor/batches'
import { signForReturns } from '../dev/backend/factoryFloor/dispatch'
import { addOrder } from '../dev/backend/orders/addOrder'
import { partnershipOf } from '../dev/backend/partnerships/partnerships'
import { available, bookRecharge } from '../dev/backend/partnerships/prepaidAccounts'
import { openProgram } from './flow'
import { almostLeave, changeUser, hasCursor, holdBack, openOrderDesk, openScreen, scan } from './steps'

test('twelve coats go through the factory: one is late, one waits for money, and each is charged once', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state } = backend
  // No other garments wait in the store or the factory.
  for (const garment of state.orders.flatMap(({ items }) => items)) {
    if (['WAIT_FACTORY', 'FACTORY_RECEIVED'].includes(garment.factory_status)) garment.factory_status = 'ABNORMAL'
  }
  const coats = (count: number, store_id = 21) =>
    addOrder(state, { services: Array<string>(count).fill('羊毛大衣'), progress: 'paid', store_id })
  const [complete, late] = [coats(2), coats(10)]
  const items = [...complete.items, ...late.items]
  const codes = items.map(({ item_code }) => `L1:S102:${item_code}`)
  const count = (status: string) => items.filter(({ factory_status }) => factory_status === status).length
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click()
  const says = (text: string) => page.getByText(text, { exact: true }).last().waitFor()

  await openOrderDesk(page)
  await page.getByRole('tab', { name: '送厂代洗' }).click()
  await page.getByText('共 12 件').waitFor()
  await page.getByLabel('全选或取消当前页可送厂衣物').click()
  await press('确认送厂')
  await press('已交出，确认送厂')
  await says('送厂已确认，衣物状态已更新为“已送厂”')
  const bag = state.factoryOrders.at(-1)!
  const { account } = partnershipOf(state, bag.partner_id)!
  const price = Number(bag.items[0]!.settlement_price) * 100
  const extra = coats(1).items[0]!
  const foreign = coats(1, 11).items[0]!

  await changeUser(page, '陆明远', 'factory-worker')
  await openScreen(page, '入厂')
  await page.getByText(`当前批次：${bag.handovers[0]!.handover_no}`).waitFor()
  for (const code of [...codes.slice(0, 11), `L1:S101:${foreign.item_code}`]) await scan(page, code)
  await page.getByRole('status').filter({ hasText: '拒收' }).waitFor()
  await scan(page, `L1:S102:${extra.item_code}`)
  await page.getByRole('status').filter({ hasText: '额外衣物' }).waitFor()
  await press('完成本批次入厂')
  await press('确认完成')
  await says('盘点完成，发现 3 件交接差异')

  // Five garments are chosen by their labels and one by hand; the others are started with one press.
  await openScreen(page, '加工')
  // If the permissions can't be read again, garments that were chosen meanwhile stay chosen.
  const readRights = async () => {
    await press('吴秀兰')
    await page.getByText('刷新站点').click()
  }
  backend.misbehave({ path: 'auth/authmenu', how: '500-empty' })
  const loseRights = await holdBack(page, /auth\/authmenu/, { times: 1 })
  await readRights()
  await press('新建任务')
  await page.getByLabel(items[0]!.item_code).click()
  await loseRights()
  expect(await page.getByText('已选 1 件').count()).toBe(1)
  await press('取消')
  await readRights()

  await press('扫码组批')
  const scanned = page.getByLabel('衣物码')
  await hasCursor(scanned)
  // After a code that wasn't found, the next one can be typed at once.
  await scanned.fill('LI9')
  await press('查找衣物')
  await says('未找到可加工衣物，请确认已完成入厂签收')
  await hasCursor(scanned)
  // The second one is scanned while the first one is still looked up.
  const found = await holdBack(page, /production\/candidates/, { times: 1 })
  for (const code of codes.slice(0, 2)) await scan(page, code)
  await found()
  await page.getByText('已选 2 件').waitFor()
  // A double click on a row chooses the garment; it doesn't undo the choice.
  await page.getByRole('row').filter({ hasText: items[5]!.item_code }).dblclick()
  await page.getByLabel('任务名称').fill('加急')
  await page.keyboard.press('Escape')
  await almostLeave(page, '新建生产任务尚未保存。')
  // Scans are taken although the cursor is in the remark.
  await page.getByLabel('备注').fill('先洗')
  const answer = await holdBack(page, /production\/candidates/, { times: 1 })
  for (const code of [`L1:S102:${extra.item_code}`, ...codes.slice(1, 5)]) await scan(page, code)
  // The batch isn't made if one of the last scans turns out to have failed: the worker sees which.
  await press('创建批次')
  await answer()
  await page
    .getByRole('listitem')
    .filter({ hasText: `${extra.item_code} 未找到可加工衣物` })
    .waitFor()
  // A colleague takes one, and the first try fails.
  await scan(page, codes[6]!)
  const { factory_id } = partnershipOf(state, bag.partner_id)!
  const wanted = candidates(state, factory_id).filter(({ sent }) => sent.garment === items[6])
  const colleagues = addBatch(state, { factory_id, garments: wanted })
  backend.misbehave({ path: 'laundry/factory/production', method: 'POST', how: '500-empty' })
  await press('创建批次')
  await says('1 件已选衣物已不在待加工队列，已取消勾选')
  const reminder = page.getByRole('alert').filter({ hasText: '新建生产任务：' })
  await reminder.waitFor()
  cancelBatch(colleagues)
  await press('创建批次')
  await says('生产批次已创建')
  expect(await reminder.count()).toBe(0)
  expect(state.batches.at(-1)).toMatchObject({ batch_name: '加急', remark: '先洗' })
  await press('开始加工')
  account.moves.push({
    type: 'ADJUST',
    change: 10 * price - available(account),
    biz_no: '',
    remark: '',
    create_time: 0,
  })
  // When the answer gets lost, the drawer shows what has begun.
  backend.misbehave({ path: 'laundry/factory/production/*/start', how: 'lose-answer' })
  await press('确认开始')
  await press('重试阻塞衣物')
  await press('确认开始')
  await says('成功开始 0 件，阻塞 0 件')
  await press('完成加工')
  await press('确认完成')
  await says('生产批次已完成')
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  backend.misbehave({ path: 'laundry/factory/production/start-ready', how: 'lose-answer' })
  await press('一键开工（最多200件）')
  await says('一键开工：网络连接失败；衣物可能已开工，请先核对生产任务')
  await page.getByRole('row').filter({ hasText: '一键开工' }).getByRole('button', { name: '完工' }).click()
  await page.getByText('部分衣物因账户余额或状态被阻塞').waitFor()
  expect(available(account)).toBe(0)
  const recharge = { recharge_no: 'CZ1', transaction_no: '', remark: '', amount: 2 * price }
  bookRecharge(account, recharge, Date.now() / 1000)
  await press('重试阻塞衣物')
  await press('确认开始')
  await says('成功开始 1 件，阻塞 0 件')
  await press('完成加工')
  await press('确认完成')
  await page.getByRole('dialog').getByText('已完成').first().waitFor()
  expect([available(account), count('FACTORY_PROCESSING')]).toEqual([price, 11])
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  await openScreen(page, '出厂')
  await press('切换加工单')
  // A new search shows its results from the top.
  const waiting = page.getByRole('dialog').getByRole('list').first()
  await page.getByLabel('搜索待出厂加工单').fill(bag.factory_order_no)
  await waiting.evaluate(list => list.scrollTo(0, 9000))
  await page.keyboard.press('Enter')
  await expect.poll(() => waiting.evaluate(list => list.scrollTop)).toBe(0)
  await page.getByRole('button', { name: bag.factory_order_no }).first().click()
  await page.getByText('尚待核验 11 件').waitFor()
  await page.getByLabel('扫描出厂衣物二维码').and(page.locator(':focus')).waitFor()
  for (const code of codes.slice(0, 11)) await scan(page, code)
  await press('确认 11 件出厂')
  await page.getByRole('dialog').getByRole('button', { name: '确认出厂' }).click()
  await says('11 件衣物已出厂，回店交接单已生成')

  signForReturns(state)
  expect(count('STORE_RECEIVED')).toBe(11)
  await changeUser(page, '吴秀兰', 'chain-owner')
  await openOrderDesk(page)
  await press('扫码上挂')
  for (const { item_code } of complete.items) {
    await hasCursor(page.getByLabel('扫描衣物'))
    await scan(page, `L1:S102:${item_code}`)
    await page.getByRole('heading', { name: item_code }).waitFor()
    await press(/^(上挂存放|确认上挂)$/)
    await page.getByRole('heading', { name: item_code }).waitFor({ state: 'detached' })
  }
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()
  await press('扫码取衣')
  const pickup = page.getByRole('dialog', { name: '扫码取衣' })
  for (const [at, code] of codes.slice(0, 2).entries()) {
    await hasCursor(pickup.getByLabel('扫描衣物'))
    await scan(page, code)
    await pickup.getByText(`${at + 1}/2 件`).waitFor()
  }
  await press('全部核验，确认取衣')
  await says('全部衣物已核验，订单取衣完成')
  expect([complete.order_status, late.order_status, count('STORE_RECEIVED')]).toEqual(['COMPLETED', 'PROCESSING', 9])
})
