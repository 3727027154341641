import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { everybodysPassword } from '../dev/backend/accounts/accounts'
import { openProgram } from './flow'
import { customerCard, hasCursor, holdBack, openCounter, press, scan, type } from './steps'

const username = (page: Page) => page.getByPlaceholder('请输入账号', { exact: true })
const password = (page: Page) => page.getByPlaceholder('请输入登录密码')
const logIn = (page: Page) => page.getByRole('button', { name: '登录', exact: true }).click()

async function logOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: '陆明远' }).click()
  await page.getByText('退出登录').click()
  // The second click of a double one still meets the fading question, and leaves the cursor in the login.
  await page.addStyleTag({ content: '.el-overlay { transition-duration: 2s !important }' })
  await page.getByRole('button', { name: '退出', exact: true }).click()
  await page.getByText('欢迎登录').waitFor()
  await page.locator('input:focus').waitFor()
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  expect(await page.locator('input:focus').count()).toBe(1)
}

test('a password login leads to the requested screen, and the computer remembers the password', async () => {
  const program = await openProgram({ motion: true })
  const { page } = program
  // The program reads where to go when it starts, and then whenever that changes.
  await username(page).waitFor()
  await page.evaluate(() => (location.hash = '#/order-create?from=reminder'))
  await username(page).fill('chain-owner')
  await password(page).fill('guessed')
  await logIn(page)
  await page.getByText('账号或密码错误').waitFor()
  await hasCursor(password(page))
  await password(page).fill(everybodysPassword)
  await password(page).press('Enter')
  await page.getByText('云织干洗人民广场旗舰店').first().waitFor()
  expect(page.url()).toContain('#/order-create?from=reminder')

  // The login itself survives a restart; after its end the computer still knows the password.
  await logOut(await program.restart())
  const restarted = await program.restart()
  await expect.poll(() => password(restarted).inputValue()).toBe(everybodysPassword)
  // A scan doesn't change the remembered password. When the password is no longer valid, typing replaces it.
  await hasCursor(password(restarted))
  await scan(restarted, 'L1:S102:LI8X4K2M9P7Q')
  expect(await password(restarted).inputValue()).toBe(everybodysPassword)
  program.backend.state.accounts.find(account => account.username === 'chain-owner')!.password = 'Fresh-2027'
  await type(restarted, 'Fresh-2027')
  await logIn(restarted)
  await logOut(restarted)

  // Unticking 记住密码 deletes the stored password at once.
  const remembered = (): Promise<unknown> =>
    restarted.evaluate(server => window.desktop!.readRememberedLogin(server), program.backend.address)
  expect(await remembered()).toEqual({ username: 'chain-owner', password: 'Fresh-2027' })
  await restarted.getByText('记住密码').click()
  await expect.poll(remembered).toBeNull()
})

test('an SMS code is only valid for its own number, and lets the user set a new password', async () => {
  const { page, backend } = await openProgram()
  const lastCode = () => backend.state.smsCodes.at(-1)!.code
  const code = page.getByPlaceholder('请输入四位验证码')

  await page.getByRole('tab', { name: '手机号验证码登录' }).click()
  const mobile = page.getByPlaceholder('请输入账号绑定的手机号')
  await mobile.fill('13800010003')
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByRole('button', { name: '秒后重试' }).waitFor()
  await mobile.fill('13800010002')
  await code.fill(lastCode())
  await logIn(page)
  await page.getByText('请先获取验证码').waitFor()
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByRole('button', { name: '秒后重试' }).waitFor()
  await code.fill('0000')
  await logIn(page)
  await page.getByText('验证码错误或已过期').waitFor()
  await hasCursor(code)
  await code.fill(lastCode())
  await code.press('Enter')
  await logOut(page)

  await page.getByRole('button', { name: '忘记密码?' }).click()
  const reset = page.getByRole('dialog', { name: '找回登录密码' })
  // The window can be closed whatever dialog is open.
  await page.getByRole('button', { name: '关闭', exact: true }).click({ trial: true })
  await reset.getByPlaceholder('请输入账号已绑定的手机号').fill('13800010002')
  await reset.getByRole('button', { name: '获取验证码' }).click()
  await reset.getByText('手机号验证通过').waitFor()
  await reset.getByPlaceholder('请输入四位验证码').fill('0000')
  await reset.getByPlaceholder('请输入 6～40 位新密码').fill('Fresh-2027')
  await reset.getByPlaceholder('请再次输入新密码').fill('Fresh-2027')
  const confirm = () => reset.getByRole('button', { name: '确认重置' }).click()
  // A refused second try leaves open whether the first one, without an answer, has set the new password.
  const doubt = page.getByText('新密码可能已经生效')
  backend.misbehave({ path: 'laundry/pos/password/reset', how: '500-empty' })
  await confirm()
  await doubt.waitFor()
  await confirm()
  await page.getByText('验证码错误或已过期').waitFor()
  expect(await doubt.count()).toBe(1)
  await reset.getByPlaceholder('请输入四位验证码').fill(lastCode())
  await confirm()
  await page.getByText('密码重置成功，请使用新密码登录').waitFor()
  expect(await doubt.count()).toBe(0)
  await page.getByLabel('登录', { exact: true }).locator('input:focus').waitFor()
  await username(page).fill('chain-owner')
  await password(page).fill('Fresh-2027')
  await logIn(page)
  await page.getByRole('button', { name: '陆明远' }).waitFor()
})

test('a new clerk binds a mobile number and changes the password', async () => {
  const { page, backend } = await openProgram({ as: 'chain-clerk' })
  const binding = page.getByRole('dialog', { name: '绑定登录手机号' })
  await binding.waitFor()
  // The dialog doesn't open if the clerk has begun to work before the answer comes.
  const offer = await holdBack(page, /account\/mobile$/)
  await page.reload()
  await openCounter(page)
  await customerCard(page).waitFor()
  await offer()
  expect(await binding.count()).toBe(0)
  await page.reload()
  // Who doesn't want that now clicks beside it.
  await binding.waitFor()
  await page.mouse.click(100, 800)
  await binding.waitFor({ state: 'hidden' })
  await page.reload()
  await binding.getByRole('button', { name: '立即绑定' }).click()
  await binding.getByPlaceholder('请输入要绑定的手机号').fill('13800010099')
  await binding.getByRole('button', { name: '获取验证码' }).click()
  await binding.getByRole('button', { name: '秒后重试' }).waitFor()
  await binding.getByPlaceholder('请输入四位验证码').fill(backend.state.smsCodes[0]!.code)
  // The answer is lost, and nor can the program look whether the number is bound. Pressing again finds it bound.
  backend.misbehave({ method: 'PUT', path: 'laundry/pos/account/mobile', how: 'lose-answer' })
  backend.misbehave({ method: 'GET', path: 'laundry/pos/account/mobile', how: '500-empty' })
  await page.keyboard.press('Enter')
  await page.getByText('手机号绑定：').waitFor()
  await press(page, '确认绑定')
  await page.getByText('手机号绑定成功').waitFor()

  const openMenu = async (command: string) => {
    await page.getByRole('button', { name: '何小满' }).click()
    await page.getByRole('menuitem', { name: command }).click()
  }
  await openMenu('个人中心')
  await page.getByRole('dialog', { name: '个人中心' }).getByText('138****0099').waitFor()
  await page.keyboard.press('Escape')

  await openMenu('修改密码')
  await page.getByPlaceholder('请输入原密码').fill('guessed')
  await page.getByPlaceholder('请输入 6–40 位新密码').fill('Fresh-2027')
  await page.getByPlaceholder('请再次输入新密码').fill('Fresh-2026')
  // Waits until the account has been read; before that Enter does nothing.
  await press(page, '确认修改')
  await page.getByText('两次输入的新密码不一致').waitFor()
  await page.getByPlaceholder('请再次输入新密码').fill('Fresh-2027')
  await page.keyboard.press('Enter')
  await page.getByText('原密码不正确').waitFor()
  await page.getByPlaceholder('请输入原密码').fill(everybodysPassword)
  await page.keyboard.press('Enter')
  await page.getByText('密码已修改，请重新登录').waitFor()

  const enterWith = async (word: string) => {
    await username(page).fill('chain-clerk')
    await password(page).fill(word)
    await logIn(page)
    await page.getByRole('button', { name: '何小满' }).waitFor()
  }
  const changePassword = async (original: string, word: string) => {
    await openMenu('修改密码')
    await page.getByPlaceholder('请输入原密码').fill(original)
    await page.getByPlaceholder('请输入 6–40 位新密码').fill(word)
    await page.getByPlaceholder('请再次输入新密码').fill(word)
    await press(page, '确认修改')
  }
  await enterWith('Fresh-2027')

  // The back-end ends the login before its answer arrives. The late answer must not end the next login.
  const answer = await holdBack(page, /auth\/edit$/, { answered: true, times: 1 })
  await changePassword('Fresh-2027', 'Fresh-2028')
  await expect.poll(() => backend.state.sessions.size).toBe(0)
  backend.misbehave({ path: 'laundry/health', how: '401-status' })
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  await page.getByText('欢迎登录').waitFor()
  await enterWith('Fresh-2028')
  await answer()

  // If the answer is lost, the user must know that the new password may be valid, or they couldn't sign in.
  backend.misbehave({ path: 'auth/edit', how: 'lose-answer' })
  await changePassword('Fresh-2028', 'Fresh-2029')
  await page.getByText('新密码可能已经生效').waitFor()
  await press(page, '确认修改')
  await page.getByText('欢迎登录').waitFor()
  await page.getByText('修改密码：登录已失效，请重新登录；上次没有收到答复').waitFor()
})
