import { expect, test } from 'vitest'
import type { Misbehaviour } from '../dev/backend/misbehaviour'
import { onShelf } from '../dev/backend/stock/books'
import { keepFile, openProgram } from './flow'
import type { Program } from './program'
import { almostLeave, hasCursor, holdBack, openScreen, scan, screenEntry, type } from './steps'

let program: Program

const item = (name: string) => program.backend.state.stock.items.find(one => one.site_id === 102 && one.name === name)!
const there = (name: string, store = 21) => onShelf(program.backend.state.stock, store, item(name).id) / 1000

test('a delivery is booked with the keyboard alone, and each movement once, even if answers get lost', async () => {
  program = await openProgram({ as: 'chain-owner' })
  const { page, backend } = program
  item('裤夹').barcode = '2345'
  await openScreen(page, '仓库')
  const open = (name: string) => page.getByRole('button', { name, exact: true }).first()
  const dialog = page.getByRole('dialog').last()
  const message = (text: string) => page.getByText(text, { exact: true }).last()
  const choice = dialog.getByRole('combobox', { name: '商品' })

  const before = ['柔顺剂', '裤夹', '彩漂粉'].map(name => there(name))
  for (const name of ['柔顺剂', '裤夹', '彩漂粉']) {
    await open('入库').press('Enter')
    await hasCursor(choice)
    // Goods are found by their name, and by their bar code, even if other codes contain it.
    if (name === '裤夹') {
      // The quantity for an unknown code finds no other goods.
      await scan(page, '6901234599999')
      await type(page, '21')
      await page.keyboard.press('Enter')
      await scan(page, item(name).barcode)
    } else {
      await type(page, name)
      await page.keyboard.press('Enter')
    }
    const quantity = page.getByPlaceholder('最多三位小数')
    await hasCursor(quantity)
    // Neither a click into the field nor a stray scan changes the quantity that is typed next.
    if (name === '彩漂粉') await quantity.click()
    if (name === '柔顺剂') await scan(page, item(name).barcode)
    await type(page, '12.5')
    if (name === '裤夹') {
      backend.misbehave({ method: 'POST', path: 'laundry/stock/document', how: 'lose-answer' })
      await page.keyboard.press('Enter')
      await page.getByText('创建请求已提交。若网络中断，请使用原请求重试，避免重复生成单据。').waitFor()
      await hasCursor(dialog.getByRole('button', { name: '创建并确认' }))
      // The unfinished document is kept when the user wants to open another screen.
      await dialog.getByRole('button', { name: '关闭', exact: true }).click()
      await screenEntry(page, '首页').click()
      await page.getByRole('button', { name: '留下' }).click()
      backend.misbehave({ path: 'laundry/stock/balance/21', how: '500-envelope' })
      await open('出库').click()
      await page.getByText('请先提交“裤夹”的单据').waitFor()
      await dialog.getByText('裤夹（').waitFor()
      await dialog.getByRole('button', { name: '创建并确认' }).click()
      await page.getByText('网络连接失败').waitFor({ state: 'hidden' })
    } else {
      if (name === '彩漂粉') backend.misbehave({ path: 'laundry/stock/document/*/confirm', how: 'lose-answer' })
      await page.keyboard.press('Enter')
    }
    await dialog.waitFor({ state: 'hidden' })
  }
  expect(['柔顺剂', '裤夹', '彩漂粉'].map(name => there(name))).toEqual(before.map(quantity => quantity + 12.5))

  // The counted quantity replaces the one in the books.
  await open('库存调整').click()
  await hasCursor(choice)
  await scan(page, item('中性洗涤剂').barcode)
  await hasCursor(page.getByPlaceholder('最多三位小数'))
  await type(page, '18')
  await page.keyboard.press('Enter')
  await message('库存调整完成').waitFor()
  expect(there('中性洗涤剂')).toBe(18)

  const counted = page.getByRole('row', { name: '中性洗涤剂' })
  // A delivery is booked even if its screen is left.
  const book = await holdBack(page, /document\/\d+\/confirm$/)
  await counted.getByRole('button', { name: '入库' }).click()
  await hasCursor(page.getByPlaceholder('最多三位小数'))
  await page.keyboard.press('Enter')
  await page.evaluate(() => history.back())
  await page.getByRole('button', { name: '离开' }).click()
  await openScreen(page, '仓库')
  await counted.getByText('18', { exact: true }).waitFor()
  await book()
  await page.getByRole('button', { name: '刷新' }).click()
  await counted.getByText('19', { exact: true }).waitFor()

  // More than there is in stock: refused, corrected and booked.
  await open('出库').click()
  await hasCursor(choice)
  await type(page, '柔顺')
  await page.keyboard.press('Enter')
  await page.getByPlaceholder('最多三位小数').and(page.locator(':focus')).waitFor()
  await type(page, '9000')
  await page.keyboard.press('Enter')
  await page.getByText('柔顺剂库存不足').waitFor()
  await page.getByPlaceholder('最多三位小数').fill('2')
  // The movement is booked, but the list can't be read again. It must not show the old quantity.
  backend.misbehave({ path: 'laundry/stock/balance/21', how: '500-envelope' })
  await dialog.getByRole('button', { name: '创建并确认' }).click()
  await message('商品出库完成').waitFor()
  await page.getByRole('button', { name: '重试' }).click()
  expect(there('柔顺剂')).toBe(before[0]! + 10.5)

  await page.getByLabel('搜索商品').fill('柔顺剂')
  await page.keyboard.press('Enter')
  const row = page.getByRole('row').filter({ hasText: '柔顺剂' })
  await row.getByText(String(before[0]! + 10.5), { exact: true }).waitFor()
  await page.getByRole('button', { name: '更多操作 柔顺剂' }).click()
  await page.getByRole('menuitem', { name: '库存流水' }).click()
  const newest = dialog.getByRole('row').nth(1)
  await newest.getByText('出库').waitFor()
  await newest.getByText('-2').waitFor()
  // The dialog has the focus; otherwise Tab and Enter would press buttons behind it.
  expect(await dialog.locator(':focus').count()).toBe(1)
  await page.keyboard.press('Escape')

  // The second item can be switched off before the first one is answered.
  await page.getByLabel('搜索商品').fill('')
  await page.keyboard.press('Enter')
  const answerBoth = await holdBack(page, /stock\/item\/\d+$/)
  const switched = ['干洗皂液', '羊毛羊绒洗涤剂']
  for (const name of switched) {
    await page.getByRole('button', { name: `更多操作 ${name}` }).click()
    await page.getByRole('menuitem', { name: '停用商品' }).click()
  }
  await answerBoth()
  await expect.poll(() => switched.map(name => Number(item(name).status))).toEqual([0, 0])
  await page.getByLabel('搜索商品').fill('柔顺剂')
  await page.keyboard.press('Enter')
  await expect.poll(() => page.getByRole('row').count()).toBe(2)

  await page.getByRole('button', { name: '导出' }).click()
  const file = await keepFile(program)
  expect(file.name).toMatch(/^仓库物资-21-\d{4}-\d\d-\d\d\.csv$/)
  expect(file.text.split('\r\n')[1]).toContain('"柔顺剂"')
  await page.getByRole('button', { name: '导出' }).click()
  await program.dialog.getByLabel('path').fill('/没有这个网络位置/库存.csv')
  await page.keyboard.press('Enter')
  await program.dialog.getByText('文件未能保存').waitFor()
})

test('goods are transferred from one store to another, even if answers get lost', async () => {
  program = await openProgram({ as: 'chain-owner' })
  const { page, backend } = program
  await openScreen(page, '仓库')
  const [here, beyond] = [there('裤夹', 21), there('裤夹', 22)]

  await page.getByRole('button', { name: '门店调拨' }).click()
  const list = page.getByRole('dialog', { name: '调拨单' })
  const form = page.getByRole('dialog', { name: '新建门店调拨' })
  async function sendInVain(how: Misbehaviour['how'] = { refuse: '系统繁忙，请稍后重试' }): Promise<void> {
    await page.getByRole('button', { name: '新建调拨' }).click()
    await form.getByRole('combobox', { name: '接收门店' }).click()
    await page.getByRole('option', { name: '云织干洗滨江天地店' }).click()
    // The cursor goes to the line that has to be corrected.
    await form.getByRole('button', { name: '创建并发出' }).click()
    const goods = form.getByRole('combobox', { name: '物资' })
    await hasCursor(goods)
    await goods.fill(item('裤夹').item_code)
    await page.keyboard.press('Enter')
    await form.getByPlaceholder('数量').and(page.locator(':focus')).waitFor()
    await type(page, '7')
    await almostLeave(page, '门店调拨尚未发出。')
    backend.misbehave({ path: 'laundry/stock/transfer/*/send', how })
    await form.getByRole('button', { name: '创建并发出' }).click()
    await form.getByText(/草稿 ID：\d+。发出失败可重试，或在调拨列表取消草稿。/).waitFor()
  }
  // After a draft was cancelled, here or at another till, the form can be used again.
  await sendInVain()
  await form.getByRole('button', { name: '关闭', exact: true }).click()
  const cancel = await holdBack(page, /transfer\/\d+\/cancel$/)
  await list.getByRole('button', { name: '取消' }).first().click()
  await page.getByRole('button', { name: '取消调拨' }).click()
  await page.keyboard.press('Escape')
  await cancel()
  await page.getByRole('alert').getByText('已取消').waitFor()
  await sendInVain('500-empty')
  const doubt = page.getByText('调拨发出：')
  await doubt.waitFor()
  await form.getByRole('button', { name: '关闭', exact: true }).click()
  const draft = backend.state.stock.transfers.at(-1)!
  draft.status = 'CANCELLED'
  await list.getByRole('button', { name: '刷新' }).click()
  await list.getByRole('row', { name: draft.doc_no }).getByText('已取消').waitFor()
  await doubt.waitFor({ state: 'detached' })
  await sendInVain()
  backend.misbehave({ path: 'laundry/stock/transfer/*/send', how: 'lose-answer' })
  await form.getByRole('button', { name: '创建并发出' }).click()
  await page.getByText('调拨单已发出，等待接收门店整单签收').waitFor()
  expect([there('裤夹', 21), there('裤夹', 22)]).toEqual([here - 7, beyond])

  await list.getByRole('row').filter({ hasText: '裤夹 × 7 个' }).getByText('在途').waitFor()
  await page.keyboard.press('Escape')
  await list.waitFor({ state: 'hidden' })
  await page.getByRole('combobox', { name: '切换仓库门店' }).click()
  await page.getByRole('option', { name: '云织干洗滨江天地店' }).click()
  await page.getByText('云织干洗滨江天地店 · 管理洗涤耗材').waitFor()
  await page.getByRole('button', { name: '门店调拨' }).click()
  backend.misbehave({ path: 'laundry/stock/transfer/*/receive', how: '500-envelope' })
  const arriving = list.getByRole('row').filter({ hasText: '裤夹 × 7 个' })
  async function receive(): Promise<void> {
    await arriving.getByRole('button', { name: '整单接收' }).click()
    await page.getByRole('button', { name: '确认接收' }).click()
  }
  await receive()
  await page.getByText('服务器开小差了，请稍后再试').waitFor()
  // A transfer is received even if its screen is left.
  const take = await holdBack(page, /transfer\/\d+\/receive$/)
  await receive()
  await page.evaluate(() => history.back())
  await openScreen(page, '仓库')
  await page.getByPlaceholder('请输入商品名称').fill('裤夹')
  await page.keyboard.press('Enter')
  const shelf = page.getByRole('row', { name: '裤夹' })
  await shelf.getByText(`${beyond}`, { exact: true }).waitFor()
  await take()
  await page.getByRole('button', { name: '刷新' }).click()
  await shelf.getByText(`${beyond + 7}`, { exact: true }).waitFor()
  await page.getByRole('button', { name: '门店调拨' }).click()
  await arriving.getByText('已接收').waitFor()
  expect([there('裤夹', 21), there('裤夹', 22)]).toEqual([here - 7, beyond + 7])
})

test('a name that was typed but not chosen stands for no goods and no store', async () => {
  const { page } = await openProgram({ as: 'chain-owner' })
  await openScreen(page, '仓库')
  const dialog = page.getByRole('dialog').last()
  const row = page.getByRole('row', { name: '裤夹' })
  await page.getByLabel('搜索商品').fill('裤夹')
  await page.keyboard.press('Enter')
  await row.getByRole('button', { name: '入库' }).click()
  await dialog.getByRole('combobox', { name: '商品' }).fill('柔顺剂')
  await dialog.getByRole('button', { name: '创建并确认' }).click()
  await page.getByText('请选择商品').waitFor()
  await dialog.getByRole('button', { name: '关闭', exact: true }).click()
  await dialog.waitFor({ state: 'hidden' })

  await page.getByRole('button', { name: '门店调拨' }).click()
  await page.getByRole('button', { name: '新建调拨' }).click()
  const form = page.getByRole('dialog', { name: '新建门店调拨' })
  const target = form.getByRole('combobox', { name: '接收门店' })
  await target.click()
  await page.getByRole('option', { name: '云织干洗滨江天地店' }).click()
  await target.fill('大学城')
  await form.getByRole('button', { name: '创建并发出' }).click()
  await hasCursor(target)
})
