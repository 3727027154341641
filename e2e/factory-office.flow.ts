import { expect, onTestFinished, test } from 'vitest'
import { roles } from '../dev/backend/accounts/roles'
import { addOrder } from '../dev/backend/orders/addOrder'
import { keepFile, openProgram } from './flow'
import { holdBack, openScreen } from './steps'

test('the office reads a weekly report, prepares a batch, and steps through the orders of the factory', async () => {
  const { page, backend, ...program } = await openProgram({ as: 'factory-admin' })
  const { items } = addOrder(backend.state, { services: Array<string>(201).fill('羊毛大衣'), progress: 'factory' })
  for (const garment of items) garment.factory_status = 'FACTORY_RECEIVED'
  const choose = async (field: string, option: string) => {
    await page.getByRole('combobox', { name: field }).click({ force: true })
    await page.getByRole('option', { name: option }).click()
  }
  await openScreen(page, '报表')
  await page.getByRole('button', { name: '近7天' }).click()
  const days = page.getByRole('group', { name: '入厂、完工和出厂件数趋势图' }).getByText(/^\d\d-\d\d$/)
  await expect.poll(() => days.count()).toBe(7)
  await page.getByRole('button', { name: '导出报表' }).click()
  const file = await keepFile(program)
  expect(file.name).toMatch(/^工厂报表_overview_\d{4}-\d\d-\d\d_\d{4}-\d\d-\d\d\.csv$/)
  expect(file.text.split('\r\n')).toHaveLength(8)

  backend.misbehave({ path: 'laundry/factory/report/overview', how: '500-envelope' })
  await page.getByRole('button', { name: '昨日' }).click()
  await page.getByText('报表加载失败').waitFor()
  await page.getByRole('button', { name: '重试加载' }).click()
  await page.getByText('合作门店加工统计').waitFor()

  await openScreen(page, '加工')
  await page.getByRole('button', { name: '新建任务' }).click()
  await page.getByLabel('选择前 200 件').click()
  await page.getByText('已选 200 件').waitFor()
  await page.getByRole('button', { name: '取消', exact: true }).click()
  // The tab keeps its place, so that a second click doesn't press something else.
  const pressed = page.getByRole('tab', { name: '加工单查询' })
  const place = await pressed.boundingBox()
  await pressed.click()
  await pressed.and(page.locator('[aria-selected=true]')).waitFor()
  expect((await pressed.boundingBox())!.x).toBe(place!.x)
  await page.getByLabel('工单统计').getByRole('button', { name: '已完成' }).click()
  await page.getByRole('tab', { name: '已完成', selected: true }).waitFor()
  await choose('工单状态', '已取消')
  await page.getByText('暂无符合条件的加工单').waitFor()
  await page.getByRole('button', { name: '重置' }).click()

  const numbers = backend.state.factoryOrders
    .filter(({ partner_id }) => partner_id < 5)
    .slice(-2)
    .map(({ factory_order_no }) => factory_order_no)
  await page.getByRole('button', { name: numbers[1] }).click()
  await page.getByRole('heading', { name: numbers[1] }).waitFor()
  // The arrow buttons can be pressed again before the next order is shown.
  const next = page.getByRole('button', { name: '下一张工单' })
  const showOrder = await holdBack(page, /factory\/order\/\d+/, { times: 1 })
  await next.click()
  await next.and(page.locator(':focus')).waitFor()
  await showOrder()
  await page.getByRole('heading', { name: numbers[0] }).waitFor()
  await page.getByRole('tab', { name: '影像资料' }).click()
  await page.getByRole('combobox', { name: '选择衣物' }).click({ force: true })
  await page.getByRole('option').first().click()
  await page.getByText('该衣物暂无影像资料').waitFor()
  await page.getByRole('button', { name: '前往入厂' }).click()
  await page.getByRole('heading', { name: '入厂管理' }).waitFor()
})

test('a worker who may not read batches can start waiting garments, and a late answer covers no dialog', async () => {
  const role = roles.find(({ role_id }) => role_id === 6)!
  const { menus } = role
  onTestFinished(() => void (role.menus = menus))
  role.menus = menus.map(one => ({ ...one, auth: one.auth?.filter(key => key !== 'laundry_factory_production_list') }))
  const { page, backend } = await openProgram({ as: 'factory-worker' })
  for (const { account } of backend.state.partnerships) account.status = 0
  await openScreen(page, '加工')
  await page.getByRole('tab', { name: '待开始' }).click()
  const start = page.getByRole('button', { name: '一键开工' })
  await start.and(page.locator(':enabled')).waitFor()
  await start.dispatchEvent('click', { detail: 2 })
  const answer = await holdBack(page, /production\/start-ready$/)
  await start.click()
  await page.getByRole('button', { name: '新建任务' }).click()
  await page.getByRole('dialog').waitFor()
  await Promise.all([page.getByText(/^已开工 0 件，\d+ 件因账户或状态问题未开工$/).waitFor(), answer()])
  expect(await page.getByRole('dialog').count()).toBe(1)
  await page.getByText('暂无符合条件的可加工衣物').waitFor()
  expect(await page.getByText('当前账号没有此操作权限').count()).toBe(0)
  expect(backend.state.batches.filter(({ batch_name }) => batch_name === '一键开工')).toHaveLength(1)
})
