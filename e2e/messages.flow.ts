import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openProgram } from './flow'
import { addGarments, changeUser, openCounter, openScreen, press, screenEntry, takeGuest } from './steps'

test('Escape cancels a half-written word and nothing else', async () => {
  const { page } = await openProgram({ as: 'chain-manager' })
  await openScreen(page, '会员')
  await page.getByRole('tab', { name: '洗护偏好' }).click()
  await press(page, '编辑备注')
  const dialog = page.getByRole('dialog', { name: '编辑洗护备注' })
  const remark = dialog.getByRole('textbox', { name: '洗护备注' })
  await remark.fill('羊绒')
  const keyboard = await page.context().newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: 'xiao', selectionStart: 4, selectionEnd: 4 })
  // Input methods report their keys like this.
  const escape = { key: 'Process', code: 'Escape', windowsVirtualKeyCode: 229 }
  await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...escape })
  await keyboard.send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 })
  await keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', ...escape, key: 'Escape', windowsVirtualKeyCode: 27 })
  expect(await remark.inputValue()).toBe('羊绒')

  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'hidden' })
})

/** Titles and buttons of the window, the program's header and open dialogs that something else covers. */
const hidden = (page: Page) =>
  page.evaluate(() => {
    const parts = '.window-controls button, .el-overlay :is(button, [class$="__title"], h2)'
    const head = document.querySelector('.el-overlay') ? '' : ', .app-header button'
    return [...document.querySelectorAll(parts + head)]
      .filter(part => part.checkVisibility())
      .filter(part => {
        const { left, top, width, height } = part.getBoundingClientRect()
        return [top + 1, top + height / 2].some(y => !part.contains(document.elementFromPoint(left + width / 2, y)))
      })
      .map(part => part.ariaLabel || part.textContent)
  })

test('a reminder covers nothing that the clerk needs on a small screen, and names what got no answer', async () => {
  const { page, backend } = await openProgram({ as: 'chain-manager', size: { width: 1280, height: 672 } })
  await openScreen(page, '会员')
  await page.getByRole('tab', { name: '洗护偏好' }).click()
  await press(page, '编辑备注')
  await page.getByRole('textbox', { name: '洗护备注' }).fill('羊绒')
  backend.misbehave({ method: 'PUT', path: 'laundry/member/*/remark', how: '500-empty' })
  await press(page, '保存')
  await page
    .getByRole('alert')
    .getByText(/^保存“.+”的洗护备注：服务器暂时无法处理请求（500）/)
    .waitFor()
  await press(page, '取消')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  expect(await hidden(page)).toEqual([])

  await press(page, '充值')
  await page.getByRole('button', { name: '确认登记并入账' }).waitFor()
  expect(await hidden(page)).toEqual([])
  await press(page, '关闭会员充值弹窗')

  // Another site on the same computer doesn't see the reminder.
  const reminders = page.getByRole('list', { name: '提醒' })
  await changeUser(page, '周静怡', 'factory-admin')
  await screenEntry(page, '入厂').waitFor()
  expect(await reminders.count()).toBe(0)
  await changeUser(page, '罗建国', 'chain-manager')
  await reminders.waitFor()

  await openCounter(page)
  await takeGuest(page, '13600000001')
  await addGarments(page, '长袖衬衫')
  await press(page, /^收款/)
  await page.getByRole('button', { name: '未付款开单' }).waitFor()
  // For half a second after the checkout has opened, it can't be clicked, so that it takes no double click.
  await expect.poll(() => hidden(page)).toEqual([])
  await page.keyboard.press('Escape')
  await press(page, '关闭提醒')
  expect(await page.getByRole('alert').count()).toBe(0)
})
