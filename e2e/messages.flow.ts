import { expect, test } from 'vitest'
import { openProgram } from './flow'
import { openScreen, press } from './steps'

test('Escape takes back a half-written word and nothing else', async () => {
  const { page } = await openProgram({ as: 'chain-manager' })
  await openScreen(page, '会员')
  await page.getByRole('tab', { name: '洗护偏好' }).click()
  await press(page, '编辑备注')
  const dialog = page.getByRole('dialog', { name: '编辑洗护备注' })
  const remark = dialog.getByRole('textbox', { name: '洗护备注' })
  await remark.fill('羊绒')
  const keyboard = await page.context().newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: 'xiao', selectionStart: 4, selectionEnd: 4 })
  // As an input method hides its keys.
  const escape = { key: 'Process', code: 'Escape', windowsVirtualKeyCode: 229 }
  await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...escape })
  await keyboard.send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 })
  await keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', ...escape, key: 'Escape', windowsVirtualKeyCode: 27 })
  expect(await remark.inputValue()).toBe('羊绒')

  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'hidden' })
})
