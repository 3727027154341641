import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import { signIn } from '../dev/backend/signIn'
import type { OrderSettings } from '../renderer/api/orderSettings'
import { openProgram } from './flow'
import { almostLeave, openCounter, openScreen, press } from './steps'

test("a chain's manager edits a store, and changes made on another computer are kept", async () => {
  const { page, backend } = await openProgram({ as: 'chain-manager' })
  const stored = () => backend.state.stores.find(({ id }) => id === 22)!
  await openScreen(page, '设置')
  const name = page.getByLabel('门店名称')
  const save = page.getByRole('button', { name: '保存设置' })
  await page.getByRole('combobox', { name: '选择门店' }).click({ force: true })
  await page.getByRole('option', { name: '滨江店' }).click()
  await expect.poll(() => name.inputValue()).toBe('云织干洗滨江天地店')

  await name.fill('云织干洗滨江新天地店')
  backend.misbehave({ method: 'PUT', path: 'laundry/store/*', how: { refuse: '门店资料正在审核，暂不能修改' } })
  await save.click()
  await page.getByText('门店资料正在审核，暂不能修改').waitFor()
  expect(await name.inputValue()).toBe('云织干洗滨江新天地店')
  await almostLeave(page, '门店信息尚未保存。')

  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '点击上传图片' }).click()
  await (await chooser).setFiles({ name: 'logo.png', mimeType: 'image/png', buffer: Buffer.from('a picture') })
  await page.getByText('图片已上传，请保存设置').waitFor()
  // Somebody changes the record on another computer.
  stored().service_phone = '021-5879 9999'
  stored().default_factory_partner_id = 7
  // A typed time counts even while the list of times is open.
  await page.getByPlaceholder('结束').click()
  await page.getByRole('option', { name: '21:30' }).waitFor()
  await page.getByPlaceholder('结束').fill('2145')
  // The answer is lost, but the program finds in the record that it was saved.
  backend.misbehave({ method: 'PUT', path: 'laundry/store/*', how: 'lose-answer' })
  await save.click()
  await page.getByText('门店信息已保存').waitFor()
  expect(stored()).toMatchObject({
    store_name: '云织干洗滨江新天地店',
    service_phone: '021-5879 9999',
    default_factory_partner_id: 7,
    logo: [...backend.state.pictures.keys()][0],
    business_hours: [1, 2, 3, 4, 5, 6, 7].map(week_day => ({
      week_day,
      enabled: week_day === 1 ? 0 : 1,
      start_time: '10:00',
      end_time: week_day === 1 ? '22:00' : '21:45',
    })),
  })
})

test('counter and pickup follow the order rules, and unknown settings in their record are kept', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { orderSettings } = backend.state
  const more = { order: { photo_first: true }, pickup: { code_first: true } }
  const stored: OrderSettings = {
    order: {
      ...more.order,
      default_fulfillment: 'STORE',
      allow_hold: true,
      allow_unpaid: true,
      allow_manual_adjustment: true,
    },
    pickup: { ...more.pickup, require_full_payment: true },
  }
  orderSettings.set(102, stored)
  await openScreen(page, '设置')
  backend.misbehave({ method: 'GET', path: 'laundry/order/settings', how: '500-envelope' })
  await press(page, '订单设置')
  await page.getByText('服务器开小差了').waitFor()
  expect(await page.getByRole('button', { name: '保存设置' }).isDisabled()).toBe(true)
  await press(page, '重试')
  // Turned on with a save that gets no answer, and then off again: it stays off, whatever the first save has done.
  const debts = page.getByRole('switch', { name: '允许欠款取衣' })
  await debts.press('Enter')
  backend.misbehave({ method: 'PUT', path: 'laundry/order/settings', how: 'lost-then-done' })
  await press(page, '保存设置')
  await page.getByText('网络连接失败').waitFor()
  await backend.catchUp()
  await debts.press('Enter')
  await press(page, '保存设置')
  await page.getByText('订单设置已保存').waitFor()
  expect(orderSettings.get(102)).toEqual(stored)

  await debts.press('Enter')
  // A double click turns the switch only once.
  await page.locator('.el-switch', { has: page.getByRole('switch', { name: '允许挂单' }) }).dblclick()
  // Somebody changes another rule on another computer.
  orderSettings.get(102)!.order.allow_manual_adjustment = false
  backend.misbehave({ method: 'PUT', path: 'laundry/order/settings', how: 'lose-answer' })
  await press(page, '保存设置')
  await expect
    .poll(() => orderSettings.get(102))
    .toEqual({
      order: { ...stored.order, allow_hold: false, allow_manual_adjustment: false },
      pickup: { ...stored.pickup, require_full_payment: false },
    })

  await openCounter(page)
  const actions = page.getByRole('group', { name: '订单操作' })
  await actions.getByTitle('当前站点已关闭挂单功能').waitFor()
  await actions.getByTitle('当前站点已关闭人工优惠/改价').waitFor()
  const owing = addOrder(backend.state, { services: ['枕套'], progress: 'owing' })
  const clerk = await signIn(backend, 'chain-clerk')
  expect(await clerk(`laundry/order/${owing.id}/complete`, { remark: '' })).toMatchObject({ code: 1 })
})

test("a factory's administrator edits its record, and a worker can only read it", async () => {
  const { page, backend } = await openProgram({ as: 'factory-admin' })
  const factory = backend.state.factories[0]!
  await openScreen(page, '设置')
  const phone = page.getByLabel('联系电话')
  await phone.fill('9511')
  await press(page, '保存设置')
  await page.getByText('请输入有效的联系电话').waitFor()
  await almostLeave(page, '工厂信息尚未保存。')
  await phone.fill('+86 (021) 5879-0202')
  // Somebody changes the record on another computer.
  factory.contact_name = '罗建业'
  backend.misbehave({ method: 'PUT', path: 'laundry/factory/*', how: 'lose-answer' })
  await press(page, '保存设置')
  await page.getByText('工厂信息已保存').waitFor()
  expect(factory).toMatchObject({ contact_mobile: '+86 (021) 5879-0202', contact_name: '罗建业' })
  await expect.poll(() => page.getByLabel('联系人').inputValue()).toBe('罗建业')

  const user = backend.state.accounts.find(({ username }) => username === 'factory-admin')!
  Object.assign(user, { is_admin: 0, role_ids: [6], factory_ids: [31] })
  await page.reload()
  await page.getByText('当前账号只有查看权限，请联系站点管理员授权修改工厂。').waitFor()
  expect(await page.getByLabel('工厂名称').isDisabled()).toBe(true)
  expect(await page.getByRole('button', { name: '保存设置' }).count()).toBe(0)
})

test('a link to a section that the user may not see leads to one that they may see', async () => {
  const { page } = await openProgram({ as: 'no-rights' })
  const home = page.getByRole('button', { name: '首页', exact: true })
  await home.waitFor()
  await page.evaluate(() => (location.hash = '#/settings?section=store&recharge=1'))
  await page.getByText('当前角色无权访问该设置，已切换到可用菜单').waitFor()
  await expect.poll(() => page.url()).toMatch(/#\/settings\?section=print&recharge=1$/)
  expect(await page.getByRole('navigation', { name: '设置分类' }).getByRole('button').allInnerTexts()).toEqual([
    '打印设置',
    '系统参数',
  ])
  // A link to a tab that the user doesn't have is corrected, so that the save button belongs to the tab shown.
  await page.getByRole('button', { name: '系统参数' }).click()
  await page.getByRole('tab', { name: '终端设置' }).waitFor()
  await page.evaluate(() => (location.hash = '#/settings?section=system&tab=log'))
  await expect.poll(() => page.url()).toMatch(/#\/settings\?section=system$/)
  await page.getByRole('button', { name: '保存设置' }).waitFor()
  await home.click()
  await page.getByRole('heading', { name: '系统设置' }).waitFor({ state: 'detached' })
  expect(page.url()).toMatch(/#\/$/)
})
