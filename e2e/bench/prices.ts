import { seedCatalogue } from '../../dev/backend/catalogue/catalogueSeed'
import { combinations } from '../../dev/backend/partnerships/combinations'
import { startProgram } from '../program'
import { openScreen } from '../steps'
import { milliseconds, slowDown, timeKey, timeShown } from './timing'

/** Measures a plan with some thousand prices: opening and filtering it. */
export async function pricesShown(slowdown: number): Promise<string> {
  const { page, backend, stop } = await startProgram({ as: 'factory-admin', motion: true })
  const { state } = backend
  const catalogue = seedCatalogue([], 4, 50_000)
  state.catalogues.set(103, catalogue)
  for (const plan of state.pricePlans) {
    const prices = combinations(catalogue).map((sold, at) => ({ ...sold, id: at + 1 }))
    plan.items = prices.map(price => ({ ...price, original_price: null, status: 1, remark: '' }))
  }
  await slowDown(page, slowdown)
  await openScreen(page, '客户')
  await page.getByRole('tab', { name: '工厂价目表' }).click()

  const shown: number[] = []
  const filtered: number[] = []
  for (let run = 0; run < 5; run++) {
    shown.push(await timeShown(page.getByRole('button', { name: '维护价格' }), '.price-tree tbody tr', 10))
    await page.getByLabel('搜索价格明细').focus()
    for (const typed of ['大', '衣', '']) filtered.push(await timeKey(page, typed))
    await page.locator('.el-drawer__close-btn').click()
    await page.locator('.price-tree').waitFor({ state: 'detached' })
  }
  await stop()
  return `${milliseconds(shown)}; ${milliseconds(filtered)}`
}
