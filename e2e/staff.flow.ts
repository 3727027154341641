import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { everybodysPassword } from '../dev/backend/accounts/accounts'
import { signIn } from '../dev/backend/signIn'
import type { AccessibleStore } from '../renderer/api/stores'
import { openProgram } from './flow'
import { almostLeave, hasCursor, holdBack, openScreen, press, scan, type } from './steps'

const row = (page: Page, text: string) => page.getByRole('row').filter({ hasText: text })

async function choose(page: Page, field: string, option: string): Promise<void> {
  await page.getByRole('dialog').getByRole('combobox', { name: field }).click({ force: true })
  const chosen = page.getByRole('option', { name: option, exact: true })
  await chosen.click()
  // Waits until the list is closed, since the next one may have an option of the same name.
  await chosen.waitFor({ state: 'hidden' })
}

test('a store is opened, and a clerk is hired for it, promoted and dismissed', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state } = backend
  await openScreen(page, '设置')

  const scrolls = await page.evaluateHandle(() => {
    const scrolled: (EventTarget | null)[] = []
    addEventListener('scroll', ({ target }) => scrolled.push(target), { capture: true })
    return scrolled
  })
  await press(page, '新增门店')
  const drawer = page.getByRole('dialog', { name: '新增门店' })
  await drawer.getByLabel('门店名称').fill('云织干洗静安寺店')
  await press(page, '保存门店')
  await page.getByText('请输入有效的门店电话').waitFor()
  expect(await scrolls.evaluate(({ length }) => length), 'The drawer jumps as it opens').toBe(0)
  await hasCursor(drawer.getByLabel('门店电话'))
  await drawer.getByLabel('门店电话').fill('021-6248 0205')
  await scan(page, '6901234567892')
  await drawer.getByLabel('详细地址').fill('愚园路 68 号')
  await press(page, '保存门店')
  await drawer.locator('.is-error').getByText('所在区县').waitFor()
  for (const [level, name] of [
    ['省份', '上海市'],
    ['城市', '上海市'],
    ['区县', '静安区'],
  ] as const) {
    await choose(page, level, name)
  }
  await drawer.locator('.is-error').waitFor({ state: 'detached' })
  // The answer is lost, but the program finds the store.
  backend.misbehave({ method: 'POST', path: 'laundry/store', how: 'lose-answer' })
  await press(page, '保存门店')
  await page.getByText('门店已创建').waitFor()
  await hasCursor(page.getByRole('button', { name: '新增门店' }))
  await row(page, '云织干洗静安寺店').getByText('YZ005').waitFor()
  const store = state.stores.at(-1)!
  expect(state.stores.filter(({ store_name }) => store_name === '云织干洗静安寺店')).toHaveLength(1)
  expect(store.business_hours).toHaveLength(7)
  expect(store).toMatchObject({ service_phone: '021-6248 0205', address: '愚园路 68 号' })

  // During a slow save the drawer is closed. The list is still updated.
  await row(page, '大学城店').getByRole('button', { name: '编辑' }).click()
  const edited = page.getByRole('dialog', { name: '编辑门店' })
  await edited.getByRole('switch', { name: '允许上门取送' }).press('Enter')
  await edited.getByLabel('门店名称').fill('云织干洗江湾店')
  await edited.getByLabel('门店简称').fill('江湾店')
  await page.keyboard.press('Escape')
  await almostLeave(page, '门店资料尚未保存。')
  const saveSlowly = await holdBack(page, /laundry\/store\/\d+$/)
  await press(page, '保存门店')
  await press(page, '取消')
  await edited.waitFor({ state: 'hidden' })
  // Until the save is answered, no other store can be saved.
  await press(page, '新增门店')
  expect(await page.getByRole('button', { name: '保存门店' }).isDisabled()).toBe(true)
  // Nothing was typed, so the drawer closes without a question.
  await page.keyboard.press('Escape')
  await saveSlowly()
  await row(page, '云织干洗江湾店').waitFor()

  await press(page, '员工与权限')
  await press(page, '新增员工')
  const dialog = page.getByRole('dialog', { name: '新增员工' })
  for (const [label, text] of Object.entries({
    员工姓名: '林小满',
    手机号: '13900000001',
    登录账号: 'xiaoman-lin',
    初始密码: everybodysPassword,
    确认密码: everybodysPassword,
  })) {
    await dialog.getByLabel(label, { exact: true }).fill(text)
  }
  await dialog.getByRole('combobox').first().press('ArrowDown')
  await page.getByRole('option', { name: '区域经理', exact: true }).click()
  await page.keyboard.press('Escape')
  await press(page, '保存员工')
  await page.getByText('请至少选择一个员工角色').waitFor()
  await dialog.getByRole('combobox').first().press('ArrowDown')
  await page.getByRole('option', { name: '店员', exact: true }).click()
  await dialog.locator('.is-error').waitFor({ state: 'hidden' })
  await page.keyboard.press('Escape')
  await dialog.getByRole('combobox').nth(1).press('ArrowDown')
  // A double click chooses the store; it doesn't undo the choice.
  await page.getByRole('option', { name: '人民广场店', exact: true }).dblclick()
  // A word that finds nothing is replaced by the next one. A store that is chosen already stays chosen.
  for (const word of ['金安寺', '静安寺', '静安']) {
    await type(page, word)
    await page.keyboard.press('Enter')
  }
  // Holding Backspace down deletes only the word, not the chosen stores.
  for (let repeat = 0; repeat < 9; repeat++) await page.keyboard.down('Backspace')
  await page.keyboard.up('Backspace')
  await page.keyboard.press('Escape')
  // Made only after its answer was given up; the second try finds it.
  backend.misbehave({ method: 'POST', path: 'laundry/rbac/user', how: 'lost-then-done' })
  await press(page, '保存员工')
  await page.getByText('网络连接失败').waitFor()
  await backend.catchUp()
  await press(page, '保存员工')
  await page.getByText('员工已新增').waitFor()
  const clerk = state.accounts.at(-1)!

  let hers = await signIn(backend, 'xiaoman-lin')
  const [workplace] = (await hers<AccessibleStore[]>('laundry/store/access')).data
  expect(workplace).toMatchObject({ id: store.id, is_default: 1, role_code: 'STORE_STAFF' })

  // Somebody else changes the clerk's number meanwhile. The promotion keeps that number and the store.
  await row(page, '林小满').getByRole('button', { name: '编辑' }).click()
  const edit = page.getByRole('dialog', { name: '编辑员工' })
  await edit.getByText('授权门店').waitFor()
  clerk.contact_mobile = '13900000002'
  await edit.getByRole('combobox').first().press('ArrowDown')
  await page.getByRole('option', { name: '店员', exact: true }).click()
  await page.getByRole('option', { name: '店长', exact: true }).click()
  await page.keyboard.press('Escape')
  backend.misbehave({ method: 'PUT', path: 'laundry/rbac/user/*', how: 'lose-answer' })
  await press(page, '保存员工')
  await page.getByText('员工资料已更新').waitFor()
  expect([clerk.role_ids, clerk.store_ids, clerk.contact_mobile]).toEqual([[3], [store.id], '13900000002'])

  // After a save without an answer, a new password isn't reported as saved.
  await row(page, '林小满').getByRole('button', { name: '编辑' }).click()
  await edit.getByLabel('新密码').fill('Laundry-2027')
  await edit.getByLabel('确认密码').fill('Laundry-2027')
  backend.misbehave({ method: 'PUT', path: 'laundry/rbac/user/*', how: '500-envelope' })
  await press(page, '保存员工')
  await page.getByText('服务器开小差了').waitFor()
  await press(page, '保存员工')
  await edit.waitFor({ state: 'hidden' })
  expect(clerk.password).toBe('Laundry-2027')
  clerk.password = everybodysPassword
  hers = await signIn(backend, 'xiaoman-lin')

  // The save is refused after the dialog was closed. The message names the account.
  await row(page, '林小满').getByRole('button', { name: '编辑' }).click()
  await edit.getByLabel('手机号').fill('13800010003')
  backend.misbehave({ method: 'PUT', path: 'laundry/rbac/user/*', how: { refuse: '手机号已存在' } })
  const refuse = await holdBack(page, /rbac\/user\/\d+$/)
  await press(page, '保存员工')
  await press(page, '取消')
  await refuse()
  await page.getByText('保存员工“林小满”：手机号已存在').waitFor()

  await row(page, '林小满').getByRole('button', { name: '编辑' }).click()
  await edit.getByText('停用').click()
  await press(page, '保存员工')
  await row(page, '林小满').getByText('停用').waitFor()
  expect((await hers('laundry/store/access')).code).toBe(401)
})
