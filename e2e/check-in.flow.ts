import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import { signIn } from '../dev/backend/signIn'
import { openProgram } from './flow'
import { changeUser, hasCursor, holdBack, openScreen, scan } from './steps'

test('garments of a bag are scanned without a pause: each is checked in once, or listed as failed', async () => {
  const { page, backend } = await openProgram({ as: 'factory-worker' })
  const { items } = addOrder(backend.state, { services: Array<string>(30).fill('羊毛大衣'), progress: 'factory' })
  const codes = items.map(({ item_code }) => `L1:S102:${item_code}`)
  const bag = backend.state.factoryOrders.at(-1)!
  const sheet = bag.handovers[0]!
  const statuses = () => sheet.items!.map(({ scan_status }) => scan_status)

  const path = 'laundry/factory/handover/*/scan'
  backend.misbehave({ path, how: 'lose-answer' })
  backend.misbehave({ path, how: { late: 900 } })
  backend.misbehave({ path, how: { gateway: 504 } })
  backend.misbehave({ path, how: { refuse: '系统繁忙，请稍后重试' } })
  // The worker scans before the sheet is shown, and the scanner sends some codes at once.
  const showSheet = await holdBack(page, /handover\/\d+$/)
  await openScreen(page, '入厂')
  await scan(page, codes[0]!, async () => {
    showSheet()
    await hasCursor(page.getByLabel('扫描入厂衣物二维码'))
  })
  await scan(page, codes.slice(1, 3).join('\r\r'))
  for (const code of codes.slice(3)) await scan(page, code)
  const failed = page.getByLabel('未核验成功的衣物').getByRole('listitem')
  await page.getByText('已扫描 29 / 30 件').waitFor()
  expect(await failed.count()).toBe(1)
  await failed.filter({ hasText: items[3]!.item_code }).getByText('系统繁忙，请稍后重试').waitFor()
  expect(statuses().filter(status => status === 'SCANNED')).toHaveLength(29)

  // A click returns the cursor to the scan field, and a scan doesn't confirm the question.
  await page.getByRole('tab', { name: /^待扫描/ }).click()
  await page.getByRole('button', { name: '完成本批次入厂' }).click()
  await page.getByText('计划 30 件，当前已扫描 29 件。').waitFor()
  await scan(page, codes[3]!)
  await page.getByRole('button', { name: '继续扫码' }).click()
  expect(sheet.status).toBe('SENT')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await page.getByLabel('搜索衣物明细').fill('大衣')
  await scan(page, codes[3]!)
  await page.getByText('已扫描 30 / 30 件').waitFor()
  await failed.waitFor({ state: 'hidden' })

  const [stranger] = addOrder(backend.state, { services: ['羊毛大衣'], progress: 'paid', store_id: 11 }).items
  // The scanner often reads a label twice.
  for (let time = 0; time < 2; time++) await scan(page, `L1:S101:${stranger!.item_code}`)
  await page.getByRole('status').filter({ hasText: '拒收' }).getByText(stranger!.item_code).waitFor()

  await page.getByRole('button', { name: '完成本批次入厂' }).click()
  await page.getByRole('button', { name: '确认完成' }).click()
  await page.getByText('盘点完成，发现 1 件交接差异').waitFor()
  await page.getByRole('button', { name: '切换批次' }).click()
  await page.getByLabel('搜索待入厂加工单').fill(bag.factory_order_no)
  await page.keyboard.press('Enter')
  await expect.poll(() => page.getByRole('dialog').getByRole('listitem').count()).toBe(1)
  await page.getByRole('button', { name: bag.factory_order_no }).click()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  backend.misbehave({ path: 'laundry/factory/handover/*/complete', how: 'lose-answer' })
  await page.getByRole('button', { name: '完成本批次入厂' }).click()
  await page.getByRole('button', { name: '确认完成' }).click()
  await page.getByText('本批衣物已完成入厂签收').waitFor()
  expect(bag.status).toBe('RECEIVED')
  await page.getByText('当前批次：').filter({ hasNotText: sheet.handover_no }).waitFor()

  // An earlier bag can be looked at, but takes no more garments.
  await page.getByRole('tab', { name: '入厂记录' }).click()
  await page.getByLabel('按加工单号筛选').click()
  await scan(page, codes[0]!)
  await page.getByText('刚才扫描的衣物未计入').waitFor()
  await page.getByRole('row').filter({ hasText: bag.factory_order_no }).getByRole('button', { name: '查看' }).click()
  await page.getByText(`当前批次：${sheet.handover_no}`).waitFor()
  expect(await page.getByLabel('扫描入厂衣物二维码').isDisabled()).toBe(true)
})

test('two workers check in one bag, each sees what the other has done, and open scans end with the login', async () => {
  const { page, backend } = await openProgram({ as: 'factory-worker' })
  const { items } = addOrder(backend.state, { services: Array<string>(4).fill('羊毛大衣'), progress: 'factory' })
  const codes = items.map(({ item_code }) => `L1:S102:${item_code}`)
  const first = backend.state.factoryOrders.at(-1)!
  const sheet = first.handovers[0]!
  const path = `laundry/factory/handover/${sheet.id}`
  const colleague = await signIn(backend, 'factory-worker')
  const complete = page.getByRole('button', { name: '完成本批次入厂' })

  await openScreen(page, '入厂')
  await page.getByText(`当前批次：${sheet.handover_no}`).waitFor()
  for (const qr_code of codes.slice(1)) await colleague(`${path}/scan`, { qr_code })
  await complete.click()
  await page.getByText('计划 4 件，当前已扫描 3 件。').waitFor()
  await page.getByRole('button', { name: '继续扫码' }).click()
  await colleague(`${path}/scan`, { qr_code: codes[0] })
  await colleague(`${path}/complete`, {})
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await scan(page, 'L1:S102:LI999999')
  await page.getByText('已扫描 4 / 4 件').waitFor()
  expect(await complete.isDisabled()).toBe(true)

  const next = addOrder(backend.state, { services: Array<string>(5).fill('羊毛大衣'), progress: 'factory' })
  await page.getByRole('button', { name: '刷新' }).click()
  await page.getByText('已扫描 0 / 5 件').waitFor()
  // If a scan fails after the worker has left the screen, a reminder names the garment until it is checked in.
  const fail = await holdBack(page, /\/scan$/)
  backend.misbehave({ path: 'laundry/factory/handover/*/scan', how: { refuse: '系统繁忙，请稍后重试' } })
  await scan(page, `L1:S102:${next.items[0]!.item_code}`)
  await openScreen(page, '加工')
  await page.getByRole('button', { name: '扫码组批' }).waitFor()
  await fail()
  const named = page.getByRole('alert').filter({ hasText: `${next.items[0]!.item_code}：系统繁忙，请稍后重试` })
  await named.waitFor()
  await openScreen(page, '入厂')
  await page.getByText('已扫描 0 / 5 件').waitFor()

  await scan(page, `L1:S102:${next.items[0]!.item_code}`)
  await page.getByText('已扫描 1 / 5 件').waitFor()
  await named.waitFor({ state: 'detached' })

  // A garment that is checked in while its bag is being opened again is counted as well.
  const bags = page.getByRole('dialog').getByRole('listitem')
  const { factory_order_no, handovers } = backend.state.factoryOrders.at(-1)!
  const letSignIn = await holdBack(page, /\/scan$/, { times: 1 })
  await scan(page, `L1:S102:${next.items[1]!.item_code}`)
  const openAgain = await holdBack(page, /handover\/\d+$/, { answered: true, times: 1 })
  await page.getByRole('button', { name: '切换批次' }).click()
  await Promise.all([
    page.waitForRequest(/handover\/\d+$/),
    bags.filter({ hasText: factory_order_no }).getByRole('button').click(),
  ])
  await letSignIn()
  await openAgain()
  await page.getByText('已扫描 2 / 5 件').waitFor()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await scan(page, `L1:S102:${next.items[2]!.item_code}`)
  await page.getByText('已扫描 3 / 5 件').waitFor()

  // Whoever leaves before the question about the count isn't asked on the next screen: it could seem to be about another
  // bag.
  const letAsk = await holdBack(page, /handover\/\d+$/, { times: 1 })
  await complete.click()
  await openScreen(page, '加工')
  await letAsk()
  expect(await page.getByRole('dialog').count()).toBe(0)
  await openScreen(page, '入厂')
  await page.getByText('已扫描 3 / 5 件').waitFor()

  const letGo = await holdBack(page, /\/scan$/)
  for (const { item_code } of next.items.slice(3)) await scan(page, `L1:S102:${item_code}`)
  await openScreen(page, '加工')
  await page.getByRole('button', { name: '吴秀兰' }).click()
  await page.getByText('退出登录').click()
  await page.getByText('还有 2 件衣物等待核验。确认退出当前登录吗？').waitFor()
  await page.getByRole('button', { name: '取消' }).click()
  await changeUser(page, '吴秀兰', 'factory-worker')
  await openScreen(page, '入厂')
  await page.getByText('已扫描 3 / 5 件').waitFor()
  const answered = page.waitForResponse(/\/scan$/)
  letGo()
  await answered
  await scan(page, `L1:S102:${next.items[3]!.item_code}`)
  await page.getByText('已扫描 4 / 5 件').waitFor()

  // If another bag was opened before the scan is answered, no message is shown: it would seem to be about that bag.
  const letLast = await holdBack(page, /\/scan$/, { times: 1 })
  await scan(page, `L1:S102:${next.items[4]!.item_code}`)
  await page.getByRole('button', { name: '切换批次' }).click()
  await bags.filter({ hasNotText: factory_order_no }).first().click()
  await page.getByText(/^已扫描 0 /).waitFor()
  await letLast()
  await page.getByText('等待核验').waitFor({ state: 'detached' })
  expect(await page.getByRole('status').filter({ hasText: next.items[4]!.item_code }).count()).toBe(0)

  // A count that a colleague has just completed is reported as done.
  await page.getByRole('button', { name: '切换批次' }).click()
  await bags.filter({ hasText: factory_order_no }).click()
  await page.getByText('已扫描 5 / 5 件').waitFor()
  await complete.click()
  await page.getByText('计划 5 件，当前已扫描 5 件。').waitFor()
  await colleague(`laundry/factory/handover/${handovers[0]!.id}/complete`, {})
  const tellClosed = await holdBack(page, /\/complete$/, { times: 1 })
  await page.getByRole('button', { name: '确认完成' }).click()
  // By the time of the answer the worker has opened another bag.
  const openFirst = async () => {
    await page.getByRole('tab', { name: '入厂记录' }).click()
    await page
      .getByRole('row')
      .filter({ hasText: first.factory_order_no })
      .getByRole('button', { name: '查看' })
      .click()
    await page.getByText(`当前批次：${sheet.handover_no}`).waitFor()
  }
  await openFirst()
  await tellClosed()
  await page.getByText(`${handovers[0]!.handover_no}：本批衣物已完成入厂签收`).waitFor()
  await page.getByText('当前批次：').filter({ hasNotText: sheet.handover_no }).waitFor()

  // A bag stays open while its garments are photographed.
  await openFirst()
  const readAnew = await holdBack(page, /factory\/order\?.*status=SENT/)
  await page.getByRole('button', { name: '刷新' }).click()
  await page.getByRole('button', { name: '留证' }).first().click()
  await readAnew()
  await page.getByRole('region', { name: '入厂快速拍照工作台' }).waitFor()
})
