import { expect, test } from 'vitest'
import { places, slotCode } from '../dev/backend/conveyors/conveyors'
import { addOrder } from '../dev/backend/orders/addOrder'
import { markReady } from '../dev/backend/orders/readying'
import { displaySlotCode } from '../bridge/slot-codes'
import { openProgram } from './flow'
import { hasCursor, holdBack, openOrderDesk, press, scan, type } from './steps'

test('a shirt is hung up, found, moved, taken down and collected, and the screen is right at every step', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', size: { width: 1280, height: 672 } })
  const { state, misbehave } = backend
  const order = addOrder(state, { services: ['长袖衬衫'], progress: 'paid', customer_name: '秦可心' })
  const other = addOrder(state, { services: ['真丝衬衫', '枕套'], progress: 'paid' })
  const [shirt] = order.items
  const code = `L1:S102:${shirt!.item_code}`
  const place = () => {
    const found = places(state).get(shirt!.id)
    return found ? displaySlotCode(slotCode(found)) : ''
  }
  const card = page.getByRole('region', { name: '扫码操作' })
  const field = page.getByLabel('衣物二维码')
  const slotOf = (no: number) => page.getByRole('button', { name: new RegExp(`^${String(no).padStart(3, '0')}`) })

  await openOrderDesk(page)
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  await hasCursor(field)
  await scan(page, code)
  await card.getByText('未分配挂位').waitFor()
  // The next scan looks up the next garment, and its Enter doesn't confirm a slot for the former one.
  await scan(page, `L1:S102:${other.items[0]!.item_code}`)
  await card.getByText('真丝衬衫').waitFor()
  await scan(page, code)
  await card.getByText('长袖衬衫').waitFor()
  // Scans also look up garments while the cursor is in the search for slots, or in their list.
  const search = page.getByLabel('搜索空闲挂位')
  await search.fill('CS2')
  await scan(page, `L1:S102:${other.items[0]!.item_code}`)
  await card.getByText('真丝衬衫').waitFor()
  await card.getByRole('combobox', { name: '挂位' }).click()
  await page.getByRole('option').first().waitFor()
  await scan(page, code)
  await card.getByText('长袖衬衫').waitFor()
  expect(place()).toBe('')

  // The answer is lost, but the garment hangs in its slot.
  misbehave({ path: 'laundry/order/item/*/ready', how: 'lose-answer' })
  await page.getByRole('button', { name: '确认分配挂位' }).dblclick()
  await page.getByText(/^挂位分配成功：衬衫线 · CS2-/).waitFor()
  const first = places(state).get(shirt!.id)!.slot
  await card.getByText(place()).waitFor()
  await slotOf(first.slot_no).getByText('占用').waitFor()

  // Hung up only after the program has looked for it: a clerk who then chooses another slot is told where it hangs.
  const [late] = addOrder(state, { services: ['长袖衬衫'], progress: 'paid' }).items
  async function choose(slot: string) {
    await card.getByRole('combobox', { name: '挂位' }).click()
    await page.getByRole('option', { name: slot }).click()
  }
  await scan(page, `L1:S102:${late!.item_code}`)
  await card.getByText('未分配挂位').waitFor()
  misbehave({ path: 'laundry/order/item/*/ready', how: 'lost-then-done' })
  // A slot that isn't free is replaced by the next one that is typed, and not by the one chosen before.
  await choose('CS2-140')
  await card.getByRole('combobox', { name: '挂位' }).click()
  for (const slot of [String(first.slot_no), '40']) {
    await type(page, slot)
    await page.keyboard.press('Enter')
  }
  await press(page, '确认分配挂位')
  await page.getByText('网络连接失败').waitFor()
  await backend.catchUp()
  await choose('CS2-041')
  await press(page, '确认分配挂位')
  await page.getByText('挂位分配成功：衬衫线 · CS2-040').waitFor()

  await press(page, '衣物移位')
  await hasCursor(field)
  await scan(page, code)
  await card.getByText('目标挂位').waitFor()
  const target = state.conveyors[1]!.slots[29]!
  async function chooseTarget() {
    await card.getByRole('combobox', { name: '挂位' }).click()
    await page.getByRole('option', { name: 'CS2-030' }).click()
  }
  await chooseTarget()
  // A colleague has taken the slot meanwhile.
  target.order_item_id = 1
  await press(page, '确认移位')
  await page.getByText('该挂位已被占用或不可用，请重新选择').waitFor()
  await slotOf(30).getByText('占用').waitFor()
  target.order_item_id = null
  await press(page, '刷新')
  await chooseTarget()
  misbehave({ path: 'laundry/conveyor/move', how: { gateway: 504 } })
  await press(page, '确认移位')
  await page.getByText('衣物已移至 衬衫线 · CS2-030').waitFor()
  expect([place(), first.order_item_id]).toEqual(['CS2-030', null])
  await hasCursor(field)

  await press(page, '手动释放挂位')
  const question = page.getByRole('dialog', { name: '手动释放挂位' })
  await scan(page, code)
  expect(place()).toBe('CS2-030')
  await question.getByRole('textbox').fill('顾客先看一看')
  misbehave({ path: 'laundry/conveyor/release', how: 'lose-answer' })
  await press(page, '确认释放')
  await page.getByText('挂位已释放').waitFor()
  expect([place(), shirt!.item_status]).toEqual(['', 'READY'])
  await hasCursor(field)

  // If the clerk has turned to something else before the answer, a message tells the outcome, and the card stays empty.
  await press(page, '分配挂位')
  await scan(page, code)
  const rack = await holdBack(page, /conveyor\/rack$/)
  await press(page, '确认分配挂位')
  await press(page, '找衣定位')
  const told = page.getByText(/^挂位分配成功/).last()
  await Promise.all([told.waitFor(), rack()])
  await card.locator('[aria-busy="false"]').waitFor()
  expect(await card.getByText('当前挂位').count()).toBe(0)
  await hasCursor(field)
  await scan(page, code)
  await card.getByText(place()).waitFor()

  await page.getByRole('tab', { name: '操作记录' }).click()
  await page.getByLabel('搜索操作记录').click()
  await scan(page, code)
  const log = () => page.locator('tbody tr td:nth-child(2)').allInnerTexts()
  await expect
    .poll(async () => (await log()).filter(action => action !== '找衣'))
    .toEqual(['上挂分配', '手动释放', '移位', '上挂分配'])

  // A garment that no line takes is put into the pickup area from the order list.
  await page.getByRole('tab', { name: '现场操作' }).click()
  await press(page, '分配挂位')
  await scan(page, `L1:S102:${other.items[1]!.item_code}`)
  await press(page, '去订单确认普通待取区')
  expect(other.items[0]!.item_status).toBe('PROCESSING')
  await page.getByRole('dialog', { name: '确认衣物存放' }).getByRole('button', { name: '关闭', exact: true }).click()
  await page.getByRole('row', { name: order.order_no }).dblclick()
  await page.getByText(`当前挂位：衬衫线 · ${place()}`).waitFor()
  await press(page, '确认取衣并完成订单')
  await press(page, '确定')
  await expect.poll(() => [shirt!.item_status, target.order_item_id, place()]).toEqual(['COMPLETED', null, ''])
  expect(state.conveyorLogs.at(-1)).toMatchObject({ action: 'UNRACK', item_code: shirt!.item_code })
})

test('conveyor lines are created, changed and counted, and late answers reach no other line or store', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state, misbehave } = backend
  const dialog = page.getByRole('dialog', { name: '编辑输送线' })
  const rowOf = (name: string) => page.getByRole('row', { name })
  const count = state.conveyors.length

  await openOrderDesk(page)
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  await page.getByRole('tab', { name: '设备与挂位' }).click()
  // The details of the first line come late, when the second one is already being edited.
  const showFirst = await holdBack(page, /conveyor\/2$/)
  await rowOf('衬衫线').getByRole('button', { name: '编辑' }).click()
  await rowOf('礼服线').getByRole('button', { name: '编辑' }).click()
  await dialog.waitFor()
  await showFirst()
  expect(await dialog.getByLabel('设备编码').inputValue()).toBe('LINE-4')
  await dialog.getByLabel('设备名称').fill('礼服长线')
  // While the form is open, the line breaks down, and gets a category that is new in the catalogue.
  const line = state.conveyors[3]!
  line.status = 3
  const [sort] = state.catalogues.get(102)!.categories
  sort!.children.push({ ...sort!.children[0]!, id: 900, category_name: '旗袍', children: [] })
  const categories = (line.category_ids = [...line.category_ids!, 900])
  misbehave({ method: 'PUT', path: 'laundry/conveyor/*', how: 'lose-answer' })
  await press(page, '保存')
  await page.getByText('输送线已更新').waitFor()
  await rowOf('礼服长线').waitFor()
  expect(state.conveyors.slice(1, 4).map(({ conveyor_name }) => conveyor_name)).toEqual([
    '衬衫线',
    '外套线',
    '礼服长线',
  ])
  expect(line).toMatchObject({ status: 3, category_ids: categories })

  await press(page, '新增输送线')
  await page.getByLabel('设备名称').fill('围巾线')
  await page.getByLabel('设备编码').fill('CONV-09')
  await press(page, '保存')
  await page.getByText('请至少选择一个适用服务分类').waitFor()
  await page.getByLabel('适用服务分类').click()
  await page.getByRole('treeitem', { name: '配饰' }).locator('.el-checkbox').first().click()
  await page.getByRole('heading', { name: '新增输送线' }).click()
  misbehave({ method: 'POST', path: 'laundry/conveyor', how: { gateway: 504 } })
  await press(page, '保存')
  await page.getByText('输送线已创建并初始化挂位').waitFor()
  await page.getByRole('heading', { name: '围巾线 · 挂位' }).waitFor()
  expect([state.conveyors.length, state.conveyors.at(-1)!.slots.length]).toEqual([count + 1, 1])

  misbehave({ path: 'laundry/conveyor/slot/*/status', how: 'lose-answer' })
  await press(page, '锁定')
  await page.getByRole('dialog', { name: '挂位状态' }).getByRole('textbox').fill('等待安装')
  await press(page, '确认锁定')
  await page.getByText('挂位已锁定').waitFor()
  await rowOf('围巾线').getByRole('button', { name: '删除' }).click()
  await press(page, '确认删除')
  await page.getByText('该输送线存在操作日志，不能删除').waitFor()
  // If a line can't be read after a failed deletion, that doesn't mean that it was deleted.
  misbehave({ method: 'DELETE', path: 'laundry/conveyor/*', how: '500-empty' })
  misbehave({ method: 'GET', path: `laundry/conveyor/${state.conveyors.at(-1)!.id}`, how: { refuse: '没有权限' } })
  await rowOf('围巾线').getByRole('button', { name: '删除' }).click()
  await press(page, '确认删除')
  await page.getByText('服务器暂时无法处理请求（500）').waitFor()

  // The details of a line come after the clerk has opened another tab.
  const openForm = await holdBack(page, /conveyor\/2$/)
  await rowOf('衬衫线').getByRole('button', { name: '编辑' }).click()
  await page.getByRole('tab', { name: '盘点' }).click()
  await openForm()
  await page.getByLabel('实扫明细').click()
  for (const code of ['CS7-001', 'L1:S102:LI1']) await scan(page, code)
  expect(await page.getByLabel('实扫明细').inputValue()).toMatch(/^CS7-001,L1:S102:LI1\n/)
  // The scanned list is kept while the clerk serves a customer in between.
  await page.getByRole('tab', { name: '洗衣订单' }).click()
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  await page.getByRole('tab', { name: '盘点' }).click()
  await press(page, '开始核对')
  await page.getByText('盘点完成，差异 1 件').waitFor()
  await page.getByText('CS7-001 实扫 LI1').waitFor()
  // The scanned list is compared with the chosen line, also after a refresh.
  await page.getByRole('combobox', { name: '盘点输送线' }).click({ force: true })
  await page.getByRole('option', { name: '外套线' }).click()
  const refresh = await holdBack(page, /conveyor\/options/)
  await press(page, '刷新')
  await refresh()
  await press(page, '开始核对')
  await expect.poll(() => state.conveyorLogs.at(-1)?.conveyor_id).toBe(3)
  // After the comparison it is empty.
  await page.getByRole('tab', { name: '洗衣订单' }).click()
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  await page.getByRole('tab', { name: '盘点' }).click()
  expect(await page.getByLabel('实扫明细').inputValue()).toBe('')

  // Head office closes the store while a dialog is open. The dialog closes, since its line belongs to that store.
  await page.getByRole('tab', { name: '设备与挂位' }).click()
  const closeStore = await holdBack(page, /store\/access$/)
  state.stores = state.stores.map(store => (store.id === 21 ? { ...store, status: 0 } : store))
  await page.getByRole('button', { name: '陆明远' }).click()
  await page.getByRole('menuitem', { name: '刷新站点' }).click()
  await rowOf('衬衫线').getByRole('button', { name: '编辑' }).click()
  await dialog.waitFor()
  await closeStore()
  await dialog.waitFor({ state: 'detached' })
  await rowOf('旧输送线').waitFor()
  await rowOf('CS5-001').waitFor()
})

test('a garment hangs in the confirmed slot, or the clerk is told that it has none yet', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const services = ['长袖衬衫', '真丝衬衫', '短袖衬衫', '长袖衬衫', '短袖衬衫', '长袖衬衫']
  const order = addOrder(backend.state, { services, progress: 'paid' })
  const { items } = order
  const card = page.getByRole('region', { name: '扫码操作' })
  await openOrderDesk(page)
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  await hasCursor(page.getByLabel('衣物二维码'))
  // Pressing the open tab again reads everything anew, and returns the cursor to the scan field.
  await page.getByRole('tab', { name: '现场操作' }).click()
  await hasCursor(page.getByLabel('衣物二维码'))
  async function typeSlot(at: number, slot: string) {
    await scan(page, `L1:S102:${items[at]!.item_code}`)
    await card.getByText(items[at]!.item_code).waitFor()
    await card.getByRole('combobox', { name: '挂位' }).click()
    await page.getByRole('option').first().waitFor()
    await type(page, slot)
  }
  async function hang(at: number, slot: string) {
    await typeSlot(at, slot)
    await page.keyboard.press('Enter')
    await card.getByText(`CS2-${slot}`).waitFor()
  }
  // A slot beyond those that the list shows first is found by the search.
  await typeSlot(4, '200')
  await press(page, '确认分配挂位')
  await page.getByText('列表中没有空闲挂位“200”，请重新选择').waitFor()
  const search = page.getByLabel('搜索空闲挂位')
  await search.fill('200')
  await search.press('Enter')
  await card.getByText('CS2-200').waitFor()
  // The search is kept for the next garment, but doesn't hide other free slots.
  await typeSlot(4, '93')
  await press(page, '确认分配挂位')
  await page.getByText('列表中没有空闲挂位“93”，请重新选择').waitFor()
  await card.getByText('CS2-093').waitFor()
  await press(page, '确认分配挂位')
  await page.getByText('挂位分配成功：衬衫线 · CS2-093').waitFor()
  // A garment whose slot wasn't confirmed is named when the clerk turns to something else.
  await hang(0, '090')
  await press(page, '找衣定位')
  const unconfirmed = page.getByText(`衣物 ${items[0]!.item_code} 尚未确认挂位，请重新扫描`)
  await unconfirmed.waitFor()
  await press(page, '分配挂位')
  // So is one whose slot is refused only then.
  await hang(0, '090')
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: { refuse: '请稍后再试' } })
  const refuseLate = await holdBack(page, /ready$/, { times: 1 })
  await press(page, '确认分配挂位')
  await press(page, '找衣定位')
  await refuseLate()
  await unconfirmed.waitFor()
  await press(page, '分配挂位')
  await hang(0, '090')
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: { refuse: '系统繁忙' } })
  const looksAgain = page.waitForResponse(/conveyor\/\d+\/slots.*status=0/)
  await press(page, '确认分配挂位')
  await Promise.all([page.getByText('系统繁忙').waitFor(), looksAgain])
  // The slot is confirmed when the clerk is back from a customer, and may hold another garment.
  const confirmLate = await holdBack(page, /ready$/, { times: 1 })
  await press(page, '确认分配挂位')
  await page.getByRole('tab', { name: '洗衣订单' }).click()
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  const named = page.getByText(`衣物 ${items[0]!.item_code}：挂位分配成功：衬衫线 · CS2-090`)
  await Promise.all([named.waitFor(), confirmLate()])
  // A colleague has put the garment into the pickup area. The first press finds that out, and hangs nothing up.
  await hang(3, '092')
  markReady(backend.state, order, items[3]!, { manual_override: 1, remark: '输送线检修' })
  await press(page, '确认分配挂位')
  await page.getByText('已放入普通待取区').waitFor()
  await card.locator('[aria-busy="false"]').waitFor()
  await press(page, '确认分配挂位')
  await page.getByText('挂位分配成功：衬衫线 · CS2-092').waitFor()
  // The next label is scanned right behind the typed slot.
  await typeSlot(1, '091')
  await scan(page, `L1:S102:${items[2]!.item_code}`)
  await page.getByText(`衣物 ${items[1]!.item_code} 尚未确认挂位，请重新扫描`).waitFor()
  // The request is refused after the clerk has gone on to a customer.
  await hang(2, '094')
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: { refuse: '系统繁忙' } })
  const refuse = await holdBack(page, /ready$/, { times: 1 })
  await press(page, '确认分配挂位')
  await page.getByRole('tab', { name: '洗衣订单' }).click()
  await refuse()
  await page.getByText(`衣物 ${items[2]!.item_code}、${items[1]!.item_code} 尚未确认挂位`).waitFor()
  // A colleague puts one of the garments into the pickup area, so only the other one is still named.
  const aside = { manual_override: 1, remark: '输送线检修' }
  markReady(backend.state, order, items[1]!, aside)
  await press(page, '扫码上挂')
  await scan(page, `L1:S102:${items[1]!.item_code}`)
  await page.getByText(`衣物 ${items[2]!.item_code} 尚未确认挂位`).waitFor()
  // A garment that wasn't confirmed in the order list's dialog can still be hung up here.
  await scan(page, `L1:S102:${items[5]!.item_code}`)
  await page.getByRole('heading', { name: items[5]!.item_code }).waitFor()
  await page.getByRole('combobox', { name: '挂位' }).click()
  await type(page, '095')
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()
  await page.getByText(`衣物 ${items[5]!.item_code} 尚未确认存放`).waitFor()
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  // A press on the reminder doesn't lose the typed slot.
  await typeSlot(5, '095')
  await page.getByRole('list', { name: '提醒' }).click()
  await press(page, '确认分配挂位')
  await page.getByText('挂位分配成功：衬衫线 · CS2-095').waitFor()
  // After a colleague has hung up the last garment, the list shows that, and the message ends.
  markReady(backend.state, order, items[2]!, aside)
  await page.getByRole('tab', { name: '洗衣订单' }).click()
  await page.getByText('尚未确认').waitFor({ state: 'detached' })
})
