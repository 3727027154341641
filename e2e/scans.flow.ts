import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import { openProgram } from './flow'
import { customerCard, hasCursor, holdBack, openCounter, openOrderDesk, openScreen, press, scan, type } from './steps'

/** Opens a list, which then has the cursor. */
async function lookInto(list: Locator): Promise<void> {
  await list.click({ force: true })
  await list.and(list.page().locator('[aria-expanded="true"]')).waitFor()
}

test('a scan reaches the right field wherever the cursor is, or the clerk is told that it was ignored', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state } = backend
  const nobodys = page.getByText('现在不接收扫码，刚才扫描的内容未录入')
  const regulars = state.members.filter(({ site_id, status, nickname }) => site_id === 102 && status === 1 && nickname)
  const [first, second, third] = regulars.map(({ mobile }) => mobile)

  await openScreen(page, '会员')
  const shown = page.locator('.detail > header')
  await hasCursor(page.getByLabel('搜索会员'))
  await scan(page, first!)
  await shown.getByText(first!).waitFor()
  await page.getByRole('tab', { name: '卡项信息' }).click()
  await scan(page, second!)
  await shown.getByText(second!).waitFor()
  // A dialog is about one customer, so it ignores scans of others.
  await press(page, '充值')
  await scan(page, first!)
  await nobodys.waitFor()
  await press(page, '取消')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await scan(page, third!)
  await shown.getByText(third!).waitFor()

  await openScreen(page, '仓库')
  await lookInto(page.getByRole('combobox', { name: '筛选商品分类' }))
  const goods = state.stock.items.find(({ site_id, barcode }) => site_id === 102 && barcode)!
  await scan(page, goods.barcode!)
  await page.getByText('共 1 条').waitFor()
  await page.getByRole('row').getByText(goods.name).waitFor()

  await openCounter(page)
  await customerCard(page).click()
  await page.getByText('支持按手机号、会员姓名').click()
  await scan(page, first!)
  await customerCard(page).getByText(first!).waitFor()
  // A guest's number is corrected with a click behind it and Backspace. Scans don't change it.
  await customerCard(page).click()
  await page.getByRole('tab', { name: '散客开单' }).click()
  const mobile = page.getByLabel('散客手机号')
  await mobile.fill('13600000001')
  await page.getByLabel('散客姓名').click()
  await mobile.click()
  await page.keyboard.press('Backspace')
  await type(page, '2')
  await scan(page, '6901234567892')
  expect(await mobile.inputValue()).toBe('13600000002')
  await press(page, '取消')

  const order = addOrder(state, { services: ['长袖衬衫', '真丝衬衫'], progress: 'paid' })
  const codes = order.items.map(({ item_code }) => `L1:S102:${item_code}`)
  await openOrderDesk(page)
  await press(page, '扫码上挂')
  const dialog = page.getByRole('dialog', { name: '确认衣物存放' })
  const slots = dialog.getByRole('combobox', { name: '挂位' })
  await hasCursor(dialog.getByLabel('扫描衣物'))
  await scan(page, codes[0]!)
  await dialog.getByRole('heading', { name: order.items[0]!.item_code }).waitFor()
  await lookInto(slots)
  await type(page, '999')
  // A click into the list takes the cursor out of the field.
  await page.getByText('无匹配数据').click()
  await press(page, '上挂存放')
  await page.getByText('列表中没有空闲挂位“999”，请重新选择').waitFor()
  // A slot that is typed before the list has loaded is found in it afterwards.
  const answerSlots = await holdBack(page, /conveyor\/\d+\/slots/)
  await scan(page, codes[0]!)
  await lookInto(slots)
  await type(page, '92')
  await page.keyboard.press('Tab')
  await answerSlots()
  await dialog.getByText('CS2-092').waitFor()
  await slots.click()
  await type(page, '93')
  await scan(page, codes[1]!)
  await dialog.getByRole('heading', { name: order.items[1]!.item_code }).waitFor()
  await page.getByText(`衣物 ${order.items[0]!.item_code} 尚未确认存放`).waitFor()
  await dialog.getByText('改放普通待取区').click()
  await dialog.getByLabel('改放原因').click()
  await type(page, '1')
  await scan(page, codes[0]!)
  await dialog.getByRole('heading', { name: order.items[0]!.item_code }).waitFor()
  await page.getByText(`衣物 ${order.items[1]!.item_code}、${order.items[0]!.item_code} 尚未确认存放`).waitFor()
  await dialog.getByRole('button', { name: '关闭', exact: true }).click()

  // If the dialog was opened for one garment, it ignores scans of others.
  await page.getByRole('row', { name: order.order_no }).dblclick()
  await page.getByRole('button', { name: '上挂存放' }).first().click()
  await lookInto(slots)
  await scan(page, codes[1]!)
  await nobodys.waitFor()
  expect(await slots.inputValue()).toBe('')
})
