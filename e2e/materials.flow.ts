import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { file } from '../dev/backend/knowledge/files'
import { openProgram } from './flow'
import { codeIn, holdBack, openScreen, press } from './steps'

test('the printer driver is found from the print settings, and downloaded completely', async () => {
  const { page, backend, ...program } = await openProgram({ as: 'chain-manager' })
  const driver = backend.state.knowledge.find(({ title }) => title === '打印机驱动下载')!.files[0]!
  // The original file has 40 MB, which would take the stand-in for Electron ten seconds.
  Object.assign(driver, file(driver.name, 2 ** 20))
  await openScreen(page, '设置')
  await press(page, '打印设置')
  await press(page, '下载打印驱动')
  await press(page, '免费下载')
  await program.answerDialog('保存')
  await page.getByText('打印机驱动.zip 下载成功').waitFor()
  const saved = await readFile(join(program.downloads, '打印机驱动.zip'))
  expect(saved.equals(driver.bytes())).toBe(true)

  // If the download fails after the user has left the screen, the message names the file.
  backend.misbehave({ path: 'laundry/knowledge/access/*/attachment/*/download', how: { refuse: '文件正在更新' } })
  const refuse = await holdBack(page, /attachment\/\d+\/download/)
  await press(page, '免费下载')
  await openScreen(page, '首页')
  await refuse()
  await page.getByText('下载“打印机驱动.zip”：文件正在更新').waitFor()
})

test('a course is read for free and paid for once, and its file is then downloaded at once', async () => {
  const { page, backend, ...program } = await openProgram({ as: 'chain-owner' })
  const orders = backend.state.knowledgeOrders
  await openScreen(page, '资料')
  const course = page.getByRole('article').filter({ hasText: '皮具护理进阶课程' })
  await course.getByText('PDF 下载价 ¥68.00').waitFor()
  await course.getByRole('button', { name: '免费查看' }).click()
  const viewer = page.getByRole('dialog', { name: '皮具护理进阶课程' })
  await viewer.getByText('共 12 页').waitFor()
  const pageWidth = () =>
    viewer
      .locator('canvas')
      .first()
      .evaluate(canvas => canvas.clientWidth)
  await expect.poll(pageWidth).toBeGreaterThan(320)
  const before = await pageWidth()
  // The maximised viewer's close button lies beside the window's own one, not under it.
  await viewer.getByRole('button', { name: '最大化' }).click()
  await expect.poll(pageWidth).toBeGreaterThan(before)
  // What is being read stays in view when the pages are turned or scaled.
  const eleventh = viewer.getByLabel('PDF 第 11 页')
  await eleventh.evaluate(canvas => canvas.scrollIntoView())
  const top = async () => Math.round((await eleventh.boundingBox())!.y)
  const place = await top()
  for (const step of ['旋转', '缩小']) {
    await viewer.getByRole('button', { name: step }).click()
    await expect.poll(top).toBeCloseTo(place, -1)
  }
  await viewer.getByLabel('关闭此对话框').click()
  await viewer.waitFor({ state: 'hidden' })

  // The order is made, but its answer gets lost; the program ends while the code shows.
  backend.misbehave({ method: 'POST', path: 'laundry/knowledge/order', how: 'lose-answer' })
  await press(page, '下载 ¥68.00')
  await press(page, '确认购买')
  const picture = page.getByAltText('资料购买支付二维码')
  await picture.waitFor()
  const again = await program.restart()
  await press(again, '资料')
  await press(again, '继续支付 ¥68.00')
  await again.getByText('已恢复该待支付订单的收款二维码').waitFor()
  await fetch(await codeIn(again.getByAltText('资料购买支付二维码')))
  await again.getByText('支付成功，下载权益已开通').waitFor()
  await again.locator('desktop-dialog dialog').getByRole('button', { name: '保存' }).click()
  await again.getByText('皮具护理进阶课程.pdf 下载成功').waitFor()
  expect(orders.map(({ order_status }) => order_status)).toEqual(['PAID'])
  await again.getByText('已购买，可下载').waitFor()
})

test('an unpaid order is paid and not created again, even if a colleague has created it', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { knowledge, knowledgeOrders: orders } = backend.state
  const { id, title } = knowledge.find(
    ({ access_type, document_type }) => access_type === 'PAID' && document_type === 'ZIP',
  )!
  await openScreen(page, '资料')
  await page.getByRole('article').filter({ hasText: title }).getByRole('button', { name: '免费查看' }).click()
  const detail = page.getByRole('dialog', { name: title })
  await detail.waitFor()
  orders.push({
    id: 1,
    order_no: 'ZL0000000001',
    order_status: 'PENDING',
    payable_amount: '128.00',
    site_id: 102,
    buyer_user_id: 0,
    payment_expire_at: Date.now() / 1000 + 600,
    document_id: id,
    codes: {},
  })
  backend.misbehave({ path: 'laundry/knowledge/order/*/pay', how: { refuse: '支付通道繁忙' }, times: 3 })
  for (let time = 0; time < 2; time++) {
    await detail.getByRole('button', { name: '下载资料' }).click()
    await page.getByText('订单号：ZL0000000001').waitFor()
    await press(page, '暂时关闭')
    await page.getByRole('dialog', { name: '购买资料下载权益' }).waitFor({ state: 'hidden' })
  }
  expect(orders.length).toBe(1)

  // The payment is closed while the new price is being read, so no question about a purchase appears.
  await detail.getByRole('button', { name: '下载资料' }).click()
  await press(page, '核对并重新支付')
  const quote = await holdBack(page, /order\/quote$/)
  await Promise.all([page.waitForRequest(/order\/quote$/), press(page, '继续核对')])
  await press(page, '暂时关闭')
  await quote()
  expect(await page.getByRole('button', { name: '确认购买' }).count()).toBe(0)
})

test('a payment code that could not be read is requested again', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  await openScreen(page, '资料')
  backend.misbehave({ path: 'laundry/knowledge/order/payment-options', how: 'lose-answer' })
  await press(page, '下载 ¥68.00')
  await press(page, '确认购买')
  const dialog = page.getByRole('dialog', { name: '购买资料下载权益' })
  await dialog.getByText('网络连接失败').waitFor()
  await press(page, '刷新状态')
  await dialog.getByText('订单仍待支付').waitFor()
  await press(page, '重试生成支付码')
  await page.getByAltText('资料购买支付二维码').waitFor()
})

test('after a failure, choosing another category shows its documents', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  await openScreen(page, '资料')
  await page.getByRole('article').first().waitFor()
  backend.misbehave({ path: 'laundry/knowledge/catalog', how: { refuse: '资料库正在维护' } })
  await press(page, '搜索')
  await page.getByText('资料库正在维护').waitFor()
  backend.misbehave({ path: 'laundry/knowledge/catalog/options', how: { refuse: '分类正在维护' } })
  await press(page, '重新加载')
  await page.getByText('分类正在维护').waitFor()
  await press(page, '培训资料')
  await page.getByRole('article').filter({ hasText: '皮具护理进阶课程' }).waitFor()
})
