import { expect, test } from 'vitest'
import { everybodysPassword } from '../dev/backend/accounts/accounts'
import { openProgram } from './flow'
import { codeIn, openScreen, press, scan } from './steps'

test('the account is recharged by phone once, even if answers get lost', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const orders = backend.state.serviceRecharges
  await openScreen(page, '设置')
  await press(page, '账户中心')
  await page.getByText('¥ 660.00').first().waitFor()

  // The answer to the creation is lost. The order exists, so the dialog shows it in place of the form.
  await press(page, '立即充值')
  const dialog = page.getByRole('dialog', { name: '微信充值服务账户' })
  await dialog.getByRole('button', { name: '自定义金额' }).click()
  await page.keyboard.type('99')
  await page.keyboard.press('Enter')
  await page.getByText('单笔充值最低 100 元，最多两位小数').waitFor()
  await dialog.getByLabel('自定义金额').fill('150.50')
  backend.misbehave({ method: 'POST', path: 'laundry/service_account/recharge', how: 'lose-answer' })
  await press(page, '创建并充值')
  await dialog.getByText('应付金额：¥ 150.50').waitFor()
  await press(page, '生成微信支付码')
  const picture = dialog.getByAltText('微信充值二维码')
  const code = await codeIn(picture)

  // Another computer closes that order and opens a new one. The old code must not be shown with the new order.
  orders[0]!.pay_status = 'CLOSED'
  orders.push({ ...orders[0]!, id: 2, recharge_no: 'FW2', amount: '300.00', pay_type: '', pay_status: 'WAIT' })
  await dialog.waitFor({ state: 'hidden' })
  expect(await (await fetch(code)).text()).toBe('支付成功')
  expect(orders[0]!.pay_status).toBe('CLOSED')
  await press(page, '立即充值')
  await dialog.getByText('应付金额：¥ 300.00').waitFor()
  expect(await picture.count()).toBe(0)

  await press(page, '生成微信支付码')
  await fetch(await codeIn(picture))
  await page.getByText('充值成功，服务账户余额已刷新').waitFor()
  await page.getByText('¥ 960.00').first().waitFor()
  await page.getByRole('row').filter({ hasText: '微信支付充值' }).getByText('+ ¥ 300.00').waitFor()

  // The order is paid, and the dialog closed before the program has checked it. That order must not be offered again.
  await press(page, '立即充值')
  await press(page, '创建并充值')
  await fetch(await codeIn(picture))
  await page.keyboard.press('Escape')
  await page.getByText('¥ 1160.00').first().waitFor()

  // An order that isn't paid can be closed.
  await press(page, '立即充值')
  await press(page, '创建并充值')
  await press(page, '核对并关闭充值单')
  await press(page, '确定')
  await dialog.waitFor({ state: 'hidden' })
  expect(orders.at(-1)!.pay_status).toBe('CLOSED')
})

test('the owner sees who switched messages off and how many photos wait here, but never a password', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', size: { width: 1280, height: 672 } })
  await openScreen(page, '设置')
  await press(page, '短信中心')
  // The next page is shown from its top, even if the whole panel was scrolled down, and the pager stays under the
  // pointer.
  await page.getByRole('tab', { name: '短信记录' }).click()
  await page
    .getByRole('row')
    .nth(10)
    .evaluate(row => row.scrollIntoView())
  const { x, y } = (await page.locator('.btn-next').boundingBox())!
  await page.mouse.click(x + 20, y + 4)
  const isInView = (part: Element) => {
    const { top, bottom } = part.getBoundingClientRect()
    const panel = part.closest('.panel')!.getBoundingClientRect()
    return top >= panel.top && bottom <= panel.bottom
  }
  await expect.poll(() => page.getByRole('row').first().evaluate(isInView)).toBe(true)
  await page.mouse.click(x + 20, y + 4)
  await page.locator('.el-pager .is-active').getByText('3').waitFor()
  await page.getByRole('tab', { name: '通知设置' }).click()
  await page.getByRole('switch', { name: '取衣通知', disabled: false }).press('Space')
  // What another computer has switched meanwhile stays as it is.
  backend.state.smsSettings.set(102, { consumption: false, pickup: true })
  backend.misbehave({ method: 'PUT', path: 'laundry/sms/notifications', how: 'lose-answer' })
  await press(page, '保存设置')
  await page.getByText('通知设置已保存').waitFor()
  expect(backend.state.smsSettings.get(102)).toEqual({ consumption: false, pickup: false })

  await press(page, '系统参数')
  await press(page, '立即同步')
  await page.getByText('本地数据已同步').waitFor()
  await page.evaluate(async () => {
    const server = {
      serverOrigin: 'https://other.example.com',
      siteId: 1,
      workspaceType: 'STORE',
      workspaceId: 2,
    } as const
    const garment = { parentId: 3, targetType: 'ORDER_ITEM', targetId: 4, imageType: 'RECEIVE' } as const
    const photo = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0xff, 0xd9])
    await window.desktop!.saveCameraPhoto({ ...server, ...garment }, photo)
  })
  await press(page, '清理缓存')
  await page.getByText('还有 1 张照片等待上传').waitFor()
  // An agreement can't run scripts, send forms or open links.
  const script = `document.querySelector('p').textContent = '改写'`
  const content = `<p>正文</p><script>${script}</script><img src="x" onerror="${script}">
    <form action="https://example.com"><button>发送</button></form><a href="https://example.com">链接</a>`
  await page.route('**/laundry/agreement/*', route =>
    route.fulfill({
      headers: { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' },
      json: { code: 1, data: { title: '用户协议', content } },
    }),
  )
  await page.getByRole('tab', { name: '关于软件' }).click()
  await press(page, '用户协议')
  const agreement = page.frameLocator('iframe[title="用户协议"]')
  await agreement.getByText('链接').click()
  await agreement.getByText('发送').click()
  await agreement.getByText('正文').waitFor()
  await press(page, '关闭此对话框')

  await page.getByRole('tab', { name: '操作日志' }).click()
  const entry = page.getByRole('row').filter({ hasText: 'chain-owner' })
  await entry.getByText('短信-通知修改').waitFor()
  await entry.getByRole('button', { name: '查看详情' }).click()
  await page.getByText('"pickup": false').waitFor()
  await page.keyboard.press('Escape')
  await page.getByLabel('关键词').fill('大衣')
  await page.keyboard.press('Enter')
  await page.getByText('暂无符合条件的操作日志').waitFor()
  // The log contains only a part of what a garment's label says; scanning the label still finds the entry.
  backend.state.operationLogs[0]!.params = { item_code: 'LI8X4K2M9P7Q' }
  await page.getByLabel('关键词').fill('')
  await scan(page, 'L1:S102:LI8X4K2M9P7Q')
  await entry.waitFor()

  await press(page, '陆明远')
  await page.getByText('修改密码').click()
  const dialog = page.getByRole('dialog', { name: '修改密码' })
  await dialog.getByLabel('原密码').fill(everybodysPassword)
  for (const label of ['新密码', '确认密码']) await dialog.getByLabel(label, { exact: true }).fill('Brandnew-2027')
  await press(page, '确认修改')
  await page.getByText('密码已修改，请重新登录').waitFor()
  const log = JSON.stringify(backend.state.operationLogs)
  expect(log).toContain('******')
  expect(log).not.toMatch(/Laundry-2026|Brandnew/)
})
