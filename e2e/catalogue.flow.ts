import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { pricedService } from '../dev/backend/catalogue/catalogue'
import { categoryId } from '../dev/backend/catalogue/catalogueSeed'
import { openProgram } from './flow'
import type { Program } from './program'
import { addGarments, customerCard, hasCursor, holdBack, openCounter, openScreen, press, scan, type } from './steps'

async function openCatalogue(page: Page, tab: string): Promise<void> {
  await openScreen(page, '设置')
  await press(page, '洗护设置')
  await page.getByRole('tab', { name: tab }).click()
}

const catalogueOf = ({ backend }: Program) => backend.state.catalogues.get(102)!
const serviceOf = (program: Program, name: string) =>
  catalogueOf(program).services.find(({ service_name }) => service_name === name)!

async function choose(page: Page, field: string, option: string): Promise<void> {
  await page.getByRole('dialog').getByRole('combobox', { name: field }).click({ force: true })
  await page.getByRole('option', { name: option, exact: true }).click()
}

async function openPrices(page: Page, service: string): Promise<void> {
  await page.getByLabel('服务项目名称或编码').fill(service)
  await page.getByRole('heading', { name: service, exact: true }).waitFor()
}

test('a new service is priced for the chain, made cheaper in one store, and sold at these prices', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { page, backend } = program
  await openCatalogue(page, '服务项目')
  await page.getByRole('navigation', { name: '服务分类' }).getByRole('button', { name: '衬衫' }).click()
  await press(page, '新增服务项目')
  await page.getByLabel('服务名称').fill('盘扣衬衫')
  const chooser = page.waitForEvent('filechooser')
  await press(page, '上传')
  await (await chooser).setFiles({ name: 'shirt.png', mimeType: 'image/png', buffer: Buffer.from('a picture') })
  await page.getByRole('button', { name: '移除图片' }).waitFor()
  backend.misbehave({ method: 'POST', path: 'laundry/service/item', how: 'lose-answer' })
  await press(page, '保存')
  await page.getByText('服务项目已新增').waitFor()

  // What a colleague changes while the dialog is open stays.
  await page.getByRole('row').filter({ hasText: '盘扣衬衫' }).getByRole('button', { name: '编辑' }).click()
  await expect.poll(() => page.getByLabel('服务名称').inputValue()).toBe('盘扣衬衫')
  const shirt = serviceOf(program, '盘扣衬衫')
  shirt.process_mode = shirt.default_process_mode = 'FACTORY'
  await page.getByLabel('服务简称').fill('盘扣')
  backend.misbehave({ method: 'PUT', path: 'laundry/service/item/*', how: 'lose-answer' })
  await press(page, '保存')
  await page.getByText('服务项目已更新').waitFor()
  expect(shirt).toMatchObject({ short_name: '盘扣', process_mode: 'FACTORY', default_process_mode: 'FACTORY' })

  await page.getByRole('tab', { name: '附加服务' }).click()
  await press(page, '新增附加服务')
  await page.getByLabel('服务名称').fill('盘扣护理')
  await page.getByLabel('加价金额').fill('6')
  backend.misbehave({ method: 'POST', path: 'laundry/service/extra', how: 'lose-answer' })
  await press(page, '保存')
  await page.getByText('附加服务已保存').waitFor()

  // The colour that is shown is saved, though the picker is still open.
  await page.getByRole('tab', { name: '衣物属性' }).click()
  await press(page, '新增衣物属性')
  await page.getByLabel('属性名称').fill('苔绿')
  await page.getByPlaceholder('#RRGGBB').fill('#00ff00')
  await page.locator('.el-color-picker').click()
  await page.locator('.el-color-svpanel').click()
  await press(page, '保存')
  await page.getByText('衣物属性已保存').waitFor()
  expect(catalogueOf(program).attributes.at(-1)?.color_value).toBe('#408040')

  // Two variants are priced in three wash plans, with the keyboard: Enter goes to the next price and doesn't save.
  await page.getByRole('tab', { name: '服务价格' }).click()
  await openPrices(page, '盘扣衬衫')
  for (const [at, level] of ['标准洗护', '精致洗护', '奢品养护'].entries()) {
    // If the prices come late, a list that was opened meanwhile stays open.
    const showPrices = at === 1 && (await holdBack(page, /service\/price/))
    await press(page, at ? '维护规格价格' : '添加服务价格')
    if (showPrices) {
      await page.getByRole('dialog').getByRole('combobox', { name: '价格范围' }).click({ force: true })
      await showPrices()
      await page.getByRole('option', { name: '商户统一价', exact: true }).click()
    } else await choose(page, '价格范围', '商户统一价')
    if (at) await press(page, '＋ 添加洗护方案')
    await choose(page, '洗护方式', '手洗')
    await choose(page, '服务等级', level)
    await press(page, '配置规格价格')
    if (!at) {
      await press(page, '＋ 添加规格')
      for (const name of ['短款', '长款']) {
        await page.getByLabel('新增规格名称').fill(name)
        await page.keyboard.press('Enter')
        await page.getByLabel(`${name}销售价`).waitFor()
        await hasCursor(page.getByLabel('新增规格名称'))
      }
    }
    await page.getByLabel('短款销售价').focus()
    await type(page, `${20 * (at + 1)}`)
    await page.keyboard.press('Enter')
    await type(page, `${30 * (at + 1)}`)
    await page.keyboard.press('Enter')
    await press(page, '保存 2 个规格')
    await page.getByRole('dialog').waitFor({ state: 'hidden' })
  }

  // Each store starts to sell the service, the first one at a lower price.
  for (const [store, price] of [
    ['云织干洗人民广场旗舰店', '18'],
    ['云织干洗滨江天地店', '20'],
  ] as const) {
    await press(page, '维护规格价格')
    await choose(page, '价格范围', store)
    await page.getByText('继承统一价').last().waitFor()
    await page.getByLabel('短款销售价').fill(price)
    await press(page, '保存 2 个规格')
    await page.getByRole('dialog').waitFor({ state: 'hidden' })
  }
  const offered = (storeId: number, percent: number) =>
    pricedService(catalogueOf(program), serviceOf(program, '盘扣衬衫'), { storeId, percent })
  const pricesIn = (storeId: number, percent: number) =>
    offered(storeId, percent).variants.map(({ price_matrix }) => price_matrix.map(({ sale_price }) => sale_price))
  expect(pricesIn(21, 100)).toEqual([
    ['18.00', '40.00', '60.00'],
    ['30.00', '60.00', '90.00'],
  ])
  expect(pricesIn(22, 90)[0]).toEqual(['18.00', '36.00', '54.00'])
  expect(pricesIn(23, 100)).toEqual([])
  expect(offered(21, 100).extras.map(({ extra_name }) => extra_name)).toContain('盘扣护理')

  // This member pays 80 %.
  await openCounter(page)
  await customerCard(page).click()
  await page.getByLabel('搜索会员').fill('18600008159')
  await page.getByRole('dialog').getByText('18600008159').click()
  await press(page, '确定')
  await customerCard(page).getByText('18600008159').waitFor()
  await addGarments(page, '盘扣衬衫')
  await page.getByRole('button', { name: '收款　¥14.40' }).waitFor()
  expect(backend.state.pictures.size).toBe(1)
})

test('a new category can be put below another one, although the categories come late', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { page } = program
  const showCategories = await holdBack(page, /service\/category/, { times: 1 })
  await openCatalogue(page, '服务分类')
  // A tick for all rows means nothing while there are none.
  const all = page.getByLabel('选择当前页全部分类')
  await all.click({ force: true })
  await press(page, '新增分类')
  await page.getByRole('dialog').getByLabel('分类名称').fill('旗袍')
  await showCategories()
  await page.getByRole('dialog').getByRole('combobox', { name: '上级分类' }).click({ force: true })
  await page.getByRole('treeitem', { name: '上衣' }).getByText('上衣', { exact: true }).click()
  await press(page, '保存')
  await page.getByRole('heading', { name: '上衣', exact: true }).waitFor()
  expect(await all.isChecked()).toBe(false)
  const parent = catalogueOf(program).categories.find(({ category_name }) => category_name === '上衣')!
  expect(parent.children.at(-1)?.category_name).toBe('旗袍')
})

test('after a lost or late answer the price dialog shows what the back-end has stored', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { page, backend } = program
  const coat = serviceOf(program, '斗篷大衣')
  const names = () => coat.variants.map(({ variant_name }) => variant_name)
  await openCatalogue(page, '服务价格')
  await page.getByRole('cell', { name: '¥15.00' }).waitFor()
  // A search shows its results from the top, however far down the list was scrolled.
  const services = page.getByRole('region', { name: '服务项目', exact: true }).getByRole('button')
  await services.filter({ hasText: '长袖衬衫' }).hover()
  await page.mouse.wheel(0, 9000)
  await services.filter({ hasText: '长袖衬衫' }).waitFor({ state: 'detached' })
  const showEarlier = await holdBack(page, /service\/price\?/, { times: 1 })
  await openPrices(page, '羊绒大衣')
  await services.filter({ hasText: '羊绒大衣' }).waitFor()
  expect(await page.getByRole('cell', { name: '¥15.00' }).count()).toBe(0)
  await openPrices(page, '斗篷大衣')
  await showEarlier()
  await press(page, '维护规格价格')
  // The service with exactly this name is chosen, although 懒人沙发套 is found first.
  for (const name of ['沙发套', '斗篷大衣']) {
    await page.getByRole('dialog').getByRole('combobox', { name: '服务项目' }).click({ force: true })
    await type(page, name)
    await page.keyboard.press('Enter')
    await page.getByRole('dialog').getByText(name, { exact: true }).waitFor()
  }
  await page.getByLabel('短款规格名称').waitFor()
  // A name is stored as soon as its field is left.
  await page.getByLabel('短款规格名称').focus()
  await scan(page, 'L1:102:G2412230001')
  await page.getByLabel('短款销售价').fill('77')

  await press(page, '＋ 添加规格')
  backend.misbehave({ method: 'PUT', path: 'laundry/service/item/*', how: 'lose-answer' })
  backend.misbehave({ path: 'laundry/service/price/options', how: '500-empty' })
  await page.getByLabel('新增规格名称').fill('中款')
  await page.getByRole('button', { name: '添加', exact: true }).click()
  await page.getByText('网络连接失败').waitFor()
  // The cursor stays in a price that is typed before the answer comes.
  const add = await holdBack(page, /service\/item\/\d+$/, { times: 1 })
  await page.getByRole('button', { name: '添加', exact: true }).click()
  await page.getByLabel('长款销售价').focus()
  await Promise.all([page.getByText('规格已添加，请填写价格并确认门店可售配置').waitFor(), add()])
  await hasCursor(page.getByLabel('长款销售价'))
  await page.getByLabel('中款销售价').fill('80')
  backend.misbehave({ method: 'PUT', path: 'laundry/service/item/*', how: { gateway: 504 } })
  await page.getByLabel('中款规格名称').fill('中长款')
  await page.keyboard.press('Enter')
  await page.getByLabel('中长款规格名称').waitFor()
  expect(names()).toEqual(['短款', '长款', '中长款'])
  await page
    .getByRole('row')
    .filter({ has: page.getByLabel('中长款销售价') })
    .getByRole('button', { name: '删除' })
    .click()
  backend.misbehave({ method: 'PUT', path: 'laundry/service/item/*', how: 'lose-answer' })
  await press(page, '删除规格及配置')
  await page.getByText('规格已删除').waitFor()
  expect(names()).toEqual(['短款', '长款'])
  expect(await page.getByLabel('短款销售价').inputValue()).toBe('77')
  // A name that can't be saved gets the cursor, since it may be out of view.
  const longName = page.getByLabel('长款规格名称')
  await longName.fill('短款')
  await press(page, '保存 2 个规格')
  await hasCursor(longName)
  await longName.fill('长款')

  // Leaving the page or changing the scope asks before a typed price is lost. If a save is refused, nothing is stored.
  await page.evaluate(() => history.back())
  await press(page, '留下')
  // When the question closes, it returns the cursor, which would close the list.
  await page.getByRole('button', { name: '留下' }).waitFor({ state: 'detached' })
  await choose(page, '价格范围', '商户统一价')
  await press(page, '继续编辑')
  backend.misbehave({ method: 'POST', path: 'laundry/service/price', how: { refuse: '价格正在审核' } })
  await press(page, '保存 2 个规格')
  await page.getByText('价格正在审核').waitFor()
  expect(coat.variants[0]!.prices.some(({ store_id }) => store_id === 21)).toBe(false)
  backend.misbehave({ method: 'POST', path: 'laundry/service/price', how: 'lose-answer' })
  // The pressed button has the cursor again: Enter tries once more.
  await page.keyboard.press('Enter')
  await page.getByRole('cell', { name: '¥77.00' }).waitFor()
  const plan = (name: string) => page.getByRole('dialog').getByRole('tab', { name }).click()
  await plan('单熨 · 标准洗护')
  await press(page, '放弃并切换')
  await page.getByRole('dialog').getByText('继承统一价').first().waitFor()
  await plan('干洗 · 标准洗护')
  await page.getByRole('dialog').getByText('本店价格').first().waitFor()
  expect(await page.getByLabel('短款销售价').inputValue()).toBe('77.00')
  await press(page, '取消')

  // The question takes the cursor from the name's field. The name is saved only if the owner stays.
  await press(page, '维护规格价格')
  const shortName = page.getByLabel('短款规格名称')
  await shortName.fill('中款')
  await page.keyboard.press('Escape')
  await press(page, '继续编辑')
  await expect.poll(names).toEqual(['中款', '长款'])
  await page.getByLabel('中款规格名称').fill('短款')
  await page.keyboard.press('Enter')
  await expect.poll(names).toEqual(['短款', '长款'])
  await shortName.fill('误')
  await page.keyboard.press('Escape')
  await press(page, '放弃并关闭')
  await shortName.waitFor({ state: 'detached' })
  expect(names()).toEqual(['短款', '长款'])

  // A price that was deleted elsewhere meanwhile is created again from its old row.
  for (const variant of coat.variants) variant.prices = variant.prices.filter(({ store_id }) => store_id !== 21)
  await page.getByRole('row').filter({ hasText: '¥77.00' }).getByRole('button', { name: '编辑' }).click()
  await page.getByRole('dialog').getByText('继承统一价').first().waitFor()
  await page.getByLabel('短款销售价').fill('78')
  await press(page, '保存 2 个规格')
  const own = page.getByRole('row').filter({ hasText: '¥78.00' })
  await own.getByRole('button', { name: '删除' }).click()
  await press(page, '确认删除')
  await own.waitFor({ state: 'hidden' })
  expect(coat.variants[0]!.prices.some(({ store_id }) => store_id === 21)).toBe(false)
})

test('what a colleague changes while a dialog is open is kept', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { page } = program
  const dialog = page.getByRole('dialog')
  const openRow = async (name: string, button: string) => {
    await page.getByRole('row').filter({ hasText: name }).getByRole('button', { name: button }).click()
    await dialog.waitFor()
  }
  const save = async () => {
    await dialog.getByRole('button', { name: /^保存/ }).click()
    await dialog.waitFor({ state: 'hidden' })
  }
  const cape = serviceOf(program, '斗篷大衣')
  const [short, long] = cape.variants.map(({ prices }) => prices.find(({ store_id }) => !store_id)!)

  const typePrice = async (variant: string, price: string) => {
    await press(page, '维护规格价格')
    await choose(page, '价格范围', '商户统一价')
    await dialog.getByRole('cell', { name: '商户统一价' }).last().waitFor()
    await page.getByLabel(`${variant}销售价`).fill(price)
  }
  await openCatalogue(page, '服务价格')
  await openPrices(page, '斗篷大衣')
  // The same goes for one's own save that is still under way.
  const saveEarlier = await holdBack(page, /service\/price$/, { times: 1 })
  await typePrice('短款', '76')
  await press(page, '保存 2 个规格')
  await page.evaluate(() => history.back())
  await press(page, '离开')
  await openCatalogue(page, '服务价格')
  await openPrices(page, '斗篷大衣')
  await typePrice('长款', '98')
  await press(page, '保存 2 个规格')
  // The earlier save names its service: in the dialog that is open now, it would seem to be about what is typed there.
  await Promise.all([page.getByText(/^保存“斗篷大衣”的价格.*：已保存 2 个规格价格$/).waitFor(), saveEarlier()])
  await dialog.waitFor({ state: 'hidden' })
  expect([short, long]).toMatchObject([{ price: '76.00' }, { price: '98.00' }])

  await typePrice('短款', '77')
  Object.assign(long!, { price: '99.00', status: 0, is_default: 0 })
  await save()
  expect([short, long]).toMatchObject([
    { price: '77.00', status: 1 },
    { price: '99.00', status: 0 },
  ])

  // A figure is only saved with its unit: 60 % must not become ¥60, nor five days five hours.
  const urgent = catalogueOf(program).extras.find(({ extra_name }) => extra_name === '当日加急')!
  await page.getByRole('tab', { name: '附加服务' }).click()
  await openRow('当日加急', '编辑')
  await page.getByLabel('加价比例').fill('60')
  Object.assign(urgent, { price_type: 'fixed', price_value: '20.00', description: '限当日' })
  await save()
  expect(urgent).toMatchObject({ price_type: 'percent', price_value: '60', description: '限当日' })

  const [shirt, coat] = ['衬衫', '大衣'].map(name => ({
    target_type: 'category' as const,
    target_id: categoryId(catalogueOf(program).categories, name),
  }))
  urgent.relations = [shirt!]
  await openRow('当日加急', '适用范围')
  await dialog.getByRole('combobox', { name: '适用项目' }).fill('斗篷大衣')
  await expect.poll(() => page.getByRole('option').count()).toBe(1)
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: '附加服务适用范围' }).click()
  urgent.relations = [coat!]
  await save()
  expect(urgent.relations).toEqual([coat, { target_type: 'service', target_id: cape.id }])

  // A new service has to wait for the categories. By then the user has opened another one, which stays open.
  const showCategories = await holdBack(page, /service\/item\/options/)
  await page.getByRole('tab', { name: '服务项目' }).click()
  await press(page, '新增服务项目')
  await page.getByPlaceholder('搜索服务名称').fill('斗篷大衣')
  await page.keyboard.press('Enter')
  await openRow('斗篷大衣', '编辑')
  await showCategories()
  await dialog.getByText('大衣', { exact: true }).waitFor()
  await page.getByRole('spinbutton', { name: '默认时长' }).fill('5')
  Object.assign(cape, { default_duration: 12, duration_unit: 'HOUR', short_name: '斗篷' })
  await save()
  expect(cape).toMatchObject({ default_duration: 5, duration_unit: 'DAY', short_name: '斗篷' })
})

test.each(['chain-owner', 'area-manager'])('%s sends all services to the factory', async as => {
  const program = await openProgram({ as })
  const { page } = program
  await openCatalogue(page, '服务项目')
  // A row that is ticked while the next page is loading must not stay ticked when it is no longer shown.
  const batch = (count: number) => page.getByRole('button', { name: `批量工厂代洗（${count}）` })
  await page.getByRole('row').nth(1).waitFor()
  const showOthers = await holdBack(page, /service\/item\?/)
  await page.locator('.el-pager').getByText('2', { exact: true }).click()
  await page.getByRole('row').nth(1).getByRole('checkbox').check()
  await batch(1).waitFor()
  await showOthers()
  await batch(0).waitFor()
  await press(page, '全部工厂代洗')
  // The message may appear while another tab is open, and soon disappears, so it is awaited from here on.
  const told = page.getByText(/已设置 \d+ 个服务项目为工厂代洗/).waitFor()
  await press(page, '确认设置')
  await page.getByRole('tab', { name: '服务价格' }).click()
  await page.getByRole('tab', { name: '服务项目' }).click()
  await told
  await page.getByRole('cell', { name: '工厂代洗' }).first().waitFor()
  await expect.poll(() => page.getByRole('cell', { name: '门店加工' }).count()).toBe(0)
  const modes = catalogueOf(program).services.flatMap(one => [one.process_mode, one.default_process_mode])
  expect(new Set(modes)).toEqual(new Set(['FACTORY']))
})
