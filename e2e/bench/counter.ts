import { seedCatalogue } from '../../dev/backend/catalogue/catalogueSeed'
import { addHold } from '../../dev/backend/orders/holds'
import type { HoldDraftItem } from '../../renderer/api/holds'
import { type Program, startProgram } from '../program'
import { openScreen } from '../steps'
import { milliseconds, slowDown, timeKey } from './timing'

/** From the click that adds a garment until the next frame is drawn. */
export async function garmentAdded(slowdown: number): Promise<string> {
  const { page, stop } = await openBusyCounter()
  await slowDown(page, slowdown)
  const drawer = page.getByRole('dialog', { name: '选择服务项目' })
  const times: number[] = []
  for (let run = 0; run < 9; run++) {
    await page
      .getByRole('button', { name: /^门店加工\s*长袖衬衫 / })
      .first()
      .click()
    await drawer.getByRole('button', { name: '黑色' }).waitFor()
    const add = drawer.getByRole('button', { name: '确定添加' })
    // Waits until the drawer has stopped moving.
    await add.click({ trial: true })
    times.push(
      await add.evaluate(
        (button: HTMLElement) =>
          new Promise<number>(resolve => {
            const start = performance.now()
            const { port1, port2 } = new MessageChannel()
            port1.onmessage = () => resolve(performance.now() - start)
            requestAnimationFrame(() => port2.postMessage('drawn'))
            button.click()
          }),
      ),
    )
    await drawer.waitFor({ state: 'hidden' })
  }
  await stop()
  return milliseconds(times)
}

/** From a key press in the search until the script has finished and the page only has to be drawn. */
export async function catalogueFiltered(slowdown: number): Promise<string> {
  const { page, stop } = await openBusyCounter()
  await slowDown(page, slowdown)
  await page.getByLabel('搜索服务项目名称').focus()
  const times: number[] = []
  for (const typed of ['衫', ' ', '1', '', '', '', '衬', '衫']) times.push(await timeKey(page, typed))
  await stop()
  return milliseconds(times)
}

/** From the beginning of the answer with the price list until the first garment can be chosen. */
export async function counterOpened(slowdown: number): Promise<string> {
  const { page, stop } = await openLargeShop()
  await slowDown(page, slowdown)
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    await openScreen(page, '首页')
    const answer = page.waitForResponse(/price\/catalog\//)
    await page.getByRole('button', { name: '收衣', exact: true }).click()
    await answer
    const answeredAt = Date.now()
    await page.locator('.grid button:enabled').first().waitFor()
    times.push(Date.now() - answeredAt)
  }
  await stop()
  return milliseconds(times)
}

/** Opens a shop with 5,000 services. */
async function openLargeShop() {
  const program = await startProgram({ as: 'chain-manager', motion: true })
  const { state } = program.backend
  const manager = state.accounts.find(({ username }) => username === 'chain-manager')
  if (!manager) throw new Error('The chain has lost its manager.')
  const catalogue = seedCatalogue([21, 22, 23], 17)
  state.catalogues.set(manager.site_id, catalogue)
  await program.page.getByRole('button', { name: '收衣', exact: true }).waitFor()
  return { page: program.page, stop: program.stop, state, manager, catalogue }
}

/** Opens the counter of a shop with 5,000 services, with 200 different garments in the basket. */
async function openBusyCounter(): Promise<Pick<Program, 'page' | 'stop'>> {
  const { page, stop, state, manager, catalogue } = await openLargeShop()

  const items = catalogue.services.slice(0, 200).flatMap(({ id, service_name, variants }): HoldDraftItem[] => {
    const price = variants[0]?.prices[0]
    if (!price) return []
    const { wash_method_id, service_level_id } = price
    return [
      {
        service_item_id: id,
        service_name,
        variant_id: variants[0]?.id ?? 0,
        wash_method_id,
        service_level_id,
        extra_ids: [],
        attribute_ids: {},
        color: '',
        material: '',
        remark: '',
        defect_snapshot: null,
        care_snapshot: null,
      },
    ]
  })
  const customer = { store_id: 21, member_id: 0, customer_name: '赵女士', customer_mobile: '13600000000' }
  const hold = addHold(state, manager, { ...customer, estimated_amount: '0.00', draft: { remark: '', items } })
  await page.evaluate(id => (location.hash = `#/order-create?hold_id=${id}`), hold.id)
  await page.getByText(`已选 ${items.length} 件`).waitFor()
  return { page, stop }
}
