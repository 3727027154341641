import { expect, test } from 'vitest'
import { addOrder } from '../dev/backend/orders/addOrder'
import type { Order } from '../dev/backend/orders/orders'
import { openProgram } from './flow'
import { holdBack, openOrderDesk, openScreen } from './steps'

test('a picture is added to the garment it was chosen for, even if another one is chosen meanwhile', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { page, backend } = program
  const [first, second, third] = [['长袖衬衫', '枕套'], ['枕套'], ['床单']].map(services =>
    addOrder(backend.state, { services, progress: 'paid', customer_name: '秦可心' }),
  ) as [Order, Order, Order]
  async function openImages(): Promise<void> {
    await openOrderDesk(page)
    await page.getByRole('tab', { name: '衣物影像' }).click()
    await page.getByLabel('搜索衣物影像').fill('秦可心')
    await page.keyboard.press('Enter')
    await page.getByText('共 3 条订单').waitFor()
  }
  await openImages()

  const picture = { name: 'photo.png', mimeType: 'image/png', buffer: await page.screenshot() }
  async function upload({ order_no }: Order): Promise<void> {
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('article').filter({ hasText: order_no }).getByRole('button', { name: '上传图片' }).click()
    await (await chooser).setFiles(picture)
  }
  const store = await holdBack(page, /sys\/image$/, { times: 1 })
  await upload(first)
  await upload(second)
  // If the user leaves the screen and returns, the picture still appears.
  await openScreen(page, '会员')
  await openImages()
  await store()
  await expect.poll(() => [first, second].map(({ items }) => items[0]?.images?.length)).toEqual([1, 1])
  await page.getByRole('button', { name: '查看照片 (1)' }).nth(1).waitFor()

  // Until the picture has been uploaded, a reminder names the garment that lacks it.
  backend.misbehave({ path: 'sys/image', how: { refuse: '存储空间已满' } })
  await upload(third)
  const missing = page.getByText(`衣物 ${third.items[0]!.item_code} 影像上传：存储空间已满`)
  await missing.waitFor()
  backend.misbehave({ path: 'laundry/order/item/*/image', how: 'lose-answer' })
  // The cards stay while they are read again. Otherwise the next picture's button would move away from the pointer.
  const readAgain = await holdBack(page, /laundry\/order\?/)
  await Promise.all([page.waitForRequest(/laundry\/order\?/), upload(third)])
  expect(await page.getByRole('article').count()).toBe(3)
  await readAgain()
  await missing.waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: '查看照片 (1)' }).nth(2).waitFor()
  expect(await page.getByText('网络连接失败').count()).toBe(0)

  // While a picture is being uploaded, no other one can be added to its garment, so that nobody uploads it twice. The
  // order's other garments don't have to wait.
  first.items[1]!.images = [{ ...first.items[0]!.images![0]!, id: 1 }]
  await page.getByLabel('搜索衣物影像').press('Enter')
  const view = page.getByRole('button', { name: '查看照片 (2)' })
  const storeFurther = await holdBack(page, /sys\/image$/, { times: 1 })
  const addFurther = page.getByRole('button', { name: '给当前衣物上传' })
  await view.click()
  const chooser = page.waitForEvent('filechooser')
  await addFurther.click()
  await (await chooser).setFiles(picture)
  await view.click()
  await expect.poll(() => addFurther.isDisabled()).toBe(true)
  await page.getByRole('button', { name: '下一张' }).click()
  await expect.poll(() => addFurther.isDisabled()).toBe(false)
  await storeFurther()
  await expect.poll(() => first.items[0]?.images?.length).toBe(2)

  // If the program ends meanwhile, its next start names the garment that may lack its picture.
  backend.misbehave({ path: 'sys/image', how: { late: 60_000 } })
  const lastChooser = page.waitForEvent('filechooser')
  await addFurther.click()
  await Promise.all([page.waitForRequest(/sys\/image$/), (await lastChooser).setFiles(picture)])
  const restarted = await program.restart()
  await restarted.getByText(`衣物 ${first.items[1]!.item_code} 影像上传：没有收到答复，请核对后再试`).waitFor()
})
