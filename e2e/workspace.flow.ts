import { expect, test } from 'vitest'
import { everybodysPassword } from '../dev/backend/accounts/accounts'
import { openProgram } from './flow'
import { addGarments, closeWith, customerCard, hasCursor, holdBack, openScreen, scan, takeGuest } from './steps'

test("a chain's owner changes the store, loses the connection and the login, and continues", async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })

  await page.getByRole('button', { name: '切换当前门店' }).click()
  expect(await page.getByRole('menuitem').allInnerTexts()).toEqual(['人民广场店（当前）', '滨江店', '大学城店'])
  // The store that was chosen last counts, even if the answers come in another order.
  const former = await holdBack(page, /store\/access$/, { times: 1 })
  await page.getByRole('menuitem', { name: '大学城店' }).click()
  await page.getByRole('button', { name: '切换当前门店' }).click()
  await page.getByRole('menuitem', { name: '滨江店' }).click()
  await page.getByText('已切换到滨江店').waitFor()
  await former()
  await page.getByRole('banner').getByText('云织干洗滨江天地店').waitFor()

  await page.getByRole('button', { name: '操作帮助' }).click()
  await page.getByRole('button', { name: '会员添加' }).click()
  const manual = page.getByRole('dialog', { name: '操作手册' })
  await manual.getByRole('heading', { name: '会员添加' }).waitFor()
  await manual.getByRole('button', { name: '关闭操作手册' }).click()

  // Screens of another kind of workspace can't be opened.
  await page.evaluate(() => (location.hash = '#/factory'))
  await page.getByText('当前账号不能访问该工作区').waitFor()
  await expect.poll(() => page.url()).toMatch(/#\/$/)

  // In the morning the program may start before the network is ready. Questions are still shown in Chinese afterwards.
  await page.route(/site_capability/, route => route.abort())
  await page.reload()
  await page.getByText('暂时连接不上服务器').waitFor()
  await page.unroute(/site_capability/)

  // If the permissions can't be read, unsaved work is kept.
  await openScreen(page, '收衣')
  await page.getByRole('combobox', { name: '选择门店' }).press('Enter')
  await page.getByRole('option', { name: '人民广场店' }).click()
  // After the store is chosen, the cursor is on the customer's card, and no longer in the list.
  await hasCursor(customerCard(page))
  await takeGuest(page, '13600000001')
  await addGarments(page, '短袖衬衫')
  await page.getByRole('button', { name: '清空' }).click()
  await page.getByRole('button', { name: '取消', exact: true }).click()
  backend.misbehave({ path: 'auth/authmenu', how: '500-empty' })
  await page.getByRole('button', { name: '陆明远' }).click()
  await page.getByRole('menuitem', { name: '刷新站点' }).click()
  await page.getByText('权限信息加载失败').waitFor()
  expect(page.url()).toMatch(/#\/order-create$/)

  await page.context().setOffline(true)
  await page.getByText('网络异常').waitFor()
  await page.context().setOffline(false)
  await page.getByText('网络正常').waitFor()

  // A scan doesn't answer the question. The end of the login closes it, with a single message.
  await page.getByRole('button', { name: '陆明远' }).click()
  await page.getByRole('menuitem', { name: '退出登录' }).click()
  const question = page.getByText('已选的 1 件衣物不会保留。确认退出当前登录吗？')
  await question.waitFor()
  await scan(page, '6901234567892')
  expect(await question.isVisible()).toBe(true)
  backend.misbehave({ path: 'laundry/health', how: '401-status' })
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  await page.getByText('登录已失效，请重新登录').waitFor()
  await page.getByText('欢迎登录').waitFor()
  await question.waitFor({ state: 'detached' })
  await page.getByPlaceholder('请输入账号', { exact: true }).fill('factory-admin')
  await page.getByPlaceholder('请输入登录密码').fill(everybodysPassword)
  backend.misbehave({ path: 'auth/authmenu', how: '500-empty' })
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByText('工厂加工工作台').waitFor()
  const failure = page.getByRole('alert').filter({ hasText: '功能权限加载失败' })
  await failure.getByRole('button', { name: '重试' }).click()
  await failure.waitFor({ state: 'hidden' })
  expect(await page.getByRole('button', { name: '用户端入口' }).count()).toBe(0)
})

test('a user without permission for a screen neither sees it offered nor can open it by its address', async () => {
  const { page, backend } = await openProgram({ as: 'no-rights' })
  await page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name: '首页' }).waitFor()
  expect(await page.getByRole('button', { name: '收衣', exact: true }).count()).toBe(0)
  await page.evaluate(() => (location.hash = '#/order-create'))
  await page.getByText('暂无该功能权限').waitFor()
  await expect.poll(() => page.url()).toMatch(/#\/$/)

  // The window has its buttons while the first answers are awaited.
  backend.misbehave({ path: 'laundry/site_capability', how: { late: 60_000 } })
  await page.reload()
  await closeWith(page.getByRole('button', { name: '关闭' }))
})
