import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import type { Order } from '../dev/backend/orders/orders'
import { openProgram } from './flow'
import { press, scan } from './steps'

const photosOf = ({ items }: Order) => items.map(({ images = [] }) => images.length)
const captureButton = (page: Page) => page.getByRole('button', { name: 'Space 拍照' })

/** From the order desk, as soon as the camera films. */
async function openWorkbench(page: Page, { order_no }: Order): Promise<void> {
  await press(page, '订单')
  await page.getByRole('tab', { name: '衣物影像' }).click()
  await page.getByLabel('搜索衣物影像').fill(order_no)
  await page.keyboard.press('Enter')
  await page.getByText('共 1 条订单').waitFor()
  await press(page, '快速拍照')
  await captureButton(page).waitFor()
}

async function takePhoto(page: Page): Promise<void> {
  const count = page.getByText(/已拍 \d+ 张/)
  const before = await count.innerText()
  await page.keyboard.press('Space')
  await expect.poll(() => count.innerText()).not.toBe(before)
}

test('labels are scanned in any order, one key takes the picture: each is at its garment, and a bad one is deleted', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', camera: true })
  const services = ['长袖衬衫', '枕套', '真丝衬衫', '羊毛西裤', '床单']
  const order = addOrder(backend.state, { services, progress: 'new' })
  await openWorkbench(page, order)

  const sequence = [3, 0, 4, 2, 1]
  for (const at of sequence) {
    const { item_code, service_name } = order.items[at]!
    // The cursor is nowhere, and the scanner's Enters finish no garment.
    await scan(page, `L1:S102:${item_code}`)
    await page.getByText(`已选择 ${service_name}`).waitFor()
    await takePhoto(page)
  }
  await expect.poll(() => photosOf(order)).toEqual([1, 1, 1, 1, 1])

  // After a click, Space takes a photo and doesn't press the button again.
  await page.getByText('本单处理中 0').waitFor()
  await captureButton(page).click()
  await expect.poll(() => photosOf(order)).toEqual([1, 2, 1, 1, 1])
  await takePhoto(page)
  await expect.poll(() => photosOf(order)).toEqual([1, 3, 1, 1, 1])
  const [first, second, third] = order.items[1]!.images!
  await page.getByText('已上传 3').waitFor()
  await page.keyboard.press('Delete')
  const question = page.getByRole('dialog', { name: '删除照片' })
  expect(await question.getByAltText('将删除的照片').getAttribute('src')).toContain(third!.image_url)
  backend.misbehave({ path: 'laundry/order/item/*/image/*', how: 'lose-answer' })
  await question.getByRole('button', { name: '删除' }).click()
  await page.getByText('照片已从当前衣物移除').waitFor()
  await page.getByText('最近照片（2 张）').waitFor()
  expect(order.items[1]!.images).toEqual([first, second])

  await press(page, '返回衣物影像')
  await page.getByRole('button', { name: '查看照片 (6)' }).waitFor()
})
