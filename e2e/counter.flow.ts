import { expect, test } from 'vitest'
import { openProgram } from './flow'
import { openScreen } from './steps'

const isFocused = (element: Element) => element === document.activeElement

test("a guest's garments are put into the basket with the keyboard, with their colour, extras and price", async () => {
  const { page } = await openProgram({ as: 'chain-manager' })
  await openScreen(page, '收衣')

  await page.getByRole('button', { name: '选择会员 / 散客开单' }).press('Enter')
  const picker = page.getByRole('dialog', { name: '选择开单顾客' })
  await picker.getByRole('tab', { name: '散客开单' }).click()
  await picker.getByLabel('散客姓名').fill('张女士')
  await picker.getByLabel('散客手机号').fill('13900001111')
  await picker.getByLabel('散客手机号').press('Enter')
  await page.getByRole('button', { name: '张女士（散客）' }).waitFor()

  // The search has the focus now, and Enter takes the first hit.
  const search = page.getByLabel('搜索服务项目名称')
  await expect.poll(() => search.evaluate(isFocused)).toBe(true)
  await page.keyboard.insertText('法兰绒衬衫')
  await page.getByRole('button', { name: '法兰绒衬衫' }).waitFor()
  await page.keyboard.press('Enter')

  const drawer = page.getByRole('dialog', { name: '选择服务项目' })
  await drawer.getByRole('button', { name: '干洗' }).click()
  await drawer.getByRole('button', { name: '黑色' }).click()
  await drawer.getByRole('button', { name: '确定添加' }).click()
  await drawer.getByRole('alert').getByText('请选择衣物颜色').waitFor()
  await drawer.getByRole('button', { name: '酒红' }).press('Enter')
  await drawer.getByRole('button', { name: '油渍' }).click()
  await drawer.getByRole('tab', { name: '附加服务' }).click()
  await drawer.getByRole('button', { name: '重污去渍' }).click()
  await drawer.getByText('已选：法兰绒衬衫 / 标准洗护 / 干洗 / 重污去渍 / 酒红 / 油渍').waitFor()
  await page.keyboard.press('Control+Enter')
  await page.getByText('已添加法兰绒衬衫').waitFor()

  // For another garment of the same kind, its own colour is asked for.
  await page.getByRole('button', { name: '增加法兰绒衬衫' }).click()
  const same = page.getByRole('dialog', { name: '添加同款' })
  await same.getByRole('button', { name: '白色' }).click()
  await same.getByRole('button', { name: /^更多/ }).first().click()
  await page.keyboard.press('Control+Enter')
  await same.waitFor({ state: 'hidden' })

  const remark = page.getByRole('textbox', { name: '开单备注' })
  await page.getByRole('button', { name: '备注' }).click()
  await expect.poll(() => remark.evaluate(isFocused)).toBe(true)
  // The second click of a double one falls beside the field, and leaves the cursor in it.
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  expect(await remark.evaluate(isFocused)).toBe(true)
  await page.keyboard.insertText(' 周五来取 ')
  await page.getByRole('button', { name: '保存备注' }).click()
  await page.getByRole('button', { name: '开单备注：周五来取' }).waitFor()
  // The next garment's name can be typed at once.
  await expect.poll(() => search.evaluate(isFocused)).toBe(true)

  expect(await page.getByRole('listitem').allInnerTexts()).toEqual([
    expect.stringMatching(/普通 \| 干洗 \| 标准洗护 \| 24小时\n酒红 · 油渍\n重污去渍\n¥33.00\n1/),
    expect.stringMatching(/普通 \| 干洗 \| 标准洗护 \| 24小时\n白色\n¥23.00\n1/),
  ])
  await page.getByRole('button', { name: '收款　¥56.00' }).waitFor()

  // The second click of a double one meets the next garment, which has moved up.
  await page.getByRole('button', { name: '移除全部法兰绒衬衫' }).first().dblclick()
  await page.getByRole('button', { name: '收款　¥23.00' }).waitFor()

  // When a garment is edited or removed, the focused element may disappear; the keys still work.
  await page.getByRole('button', { name: '编辑法兰绒衬衫' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '黑色' }).click()
  await page.keyboard.press('Control+Enter')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await page.keyboard.press('Control+Enter')
  await page.getByRole('dialog', { name: '收款登记' }).waitFor()
})
