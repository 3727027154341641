import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import type { Order } from '../dev/backend/orders/orders'
import { openProgram } from './flow'
import { holdBack, openOrderDesk } from './steps'

test('a picture lands at the garment that it was chosen for, though another is chosen while it uploads, and hangs there without an answer, too', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const [first, second, third] = ['长袖衬衫', '枕套', '床单'].map(service =>
    addOrder(backend.state, { services: [service], progress: 'paid', customer_name: '秦可心' }),
  ) as [Order, Order, Order]
  await openOrderDesk(page)
  await page.getByRole('tab', { name: '衣物影像' }).click()
  await page.getByLabel('搜索衣物影像').fill('秦可心')
  await page.keyboard.press('Enter')
  await page.getByText('共 3 条订单').waitFor()

  const picture = { name: 'photo.png', mimeType: 'image/png', buffer: await page.screenshot() }
  async function upload({ order_no }: Order): Promise<void> {
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('article').filter({ hasText: order_no }).getByRole('button', { name: '上传图片' }).click()
    await (await chooser).setFiles(picture)
  }
  const store = await holdBack(page, /sys\/image$/, { times: 1 })
  await upload(first)
  await upload(second)
  await store()
  await expect.poll(() => [first, second].map(({ items }) => items[0]?.images?.length)).toEqual([1, 1])
  await page.getByRole('button', { name: '查看照片 (1)' }).nth(1).waitFor()

  // Until it has its picture, the clerk knows which garment lacks it.
  backend.misbehave({ path: 'sys/image', how: { refuse: '存储空间已满' } })
  await upload(third)
  const missing = page.getByText(`衣物 ${third.items[0]!.item_code} 影像上传：存储空间已满`)
  await missing.waitFor()
  backend.misbehave({ path: 'laundry/order/item/*/image', how: 'lose-answer' })
  await upload(third)
  await missing.waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: '查看照片 (1)' }).nth(2).waitFor()
  expect(await page.getByText('网络连接失败').count()).toBe(0)
})
