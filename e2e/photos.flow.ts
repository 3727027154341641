import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { CameraPhotoSaveRequest } from '../bridge/desktop-api'
import { addOrder } from '../dev/backend/orders/addOrder'
import type { Order } from '../dev/backend/orders/orders'
import { openProgram } from './flow'
import { holdBack, openScreen, press, scan } from './steps'

/** A transparent picture of one pixel. */
const clearPicture = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAAC0lEQVR4nGNgAAIAAAUAAXpeqz8AAAAASUVORK5CYII='

const photosOf = ({ items }: Order) => items.map(({ images = [] }) => images.length)
const captureButton = (page: Page) => page.getByRole('button', { name: 'Space 拍照' })

/** Opens the order's photo screen, and waits until the camera works. */
async function openWorkbench(page: Page, { order_no }: Order): Promise<void> {
  await openScreen(page, '订单')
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

/** Opens and closes the code for phones, after which the order is read again. */
async function lookAtPhoneCode(page: Page): Promise<void> {
  await press(page, '手机扫码拍当前衣物')
  const code = page.getByRole('dialog', { name: '手机扫码拍照' })
  await code.getByRole('button', { name: /关闭|Close/ }).click()
  await code.waitFor({ state: 'hidden' })
}

test('garments are scanned in any order and photographed with one key, and a bad photo is deleted', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', camera: true })
  const services = ['长袖衬衫', '枕套', '真丝衬衫', '羊毛西裤', '床单']
  const order = addOrder(backend.state, { services, progress: 'new' })
  await openWorkbench(page, order)

  // Each garment gets its own photo, even if the one before is still being saved.
  for (let garment = 0; garment < 2; garment++) {
    await page.keyboard.press('Space')
    await page.keyboard.press('Enter')
  }
  await page.getByText(`衣物编号：${order.items[2]!.item_code}`).waitFor()
  for (const at of [3, 4, 2]) {
    const { item_code, service_name } = order.items[at]!
    // Scans are taken although no field has the cursor, and their Enters don't end the garment.
    await scan(page, `L1:S102:${item_code}`)
    await page.getByText(`已选择 ${service_name}`).waitFor()
    await takePhoto(page)
  }
  await expect.poll(() => photosOf(order)).toEqual([1, 1, 1, 1, 1])

  // After a click on the button, Space takes one photo; it doesn't press the button as well.
  await page.getByText('本单处理中 0').waitFor()
  await scan(page, order.items[1]!.item_code)
  await captureButton(page).click()
  // The next label is scanned while the photo is being saved. The photo still belongs to the former garment.
  await scan(page, order.items[0]!.item_code)
  await page.getByText(`衣物编号：${order.items[0]!.item_code}`).waitFor()
  await expect.poll(() => photosOf(order)).toEqual([1, 2, 1, 1, 1])
  await scan(page, order.items[1]!.item_code)
  await page.getByText('已上传 2').waitFor()
  await press(page, '最大化或还原')
  await takePhoto(page)
  await expect.poll(() => photosOf(order)).toEqual([1, 3, 1, 1, 1])
  const [first, second, third] = order.items[1]!.images!
  const question = page.getByRole('dialog', { name: '删除照片' })
  // Deleting is refused until the photo has been uploaded and the order read again.
  await expect
    .poll(async () => {
      await page.keyboard.press('Delete')
      return question.isVisible()
    })
    .toBe(true)
  expect(await question.getByAltText('将删除的照片').getAttribute('src')).toContain(third!.image_url)
  backend.misbehave({ path: 'laundry/order/item/*/image/*', how: 'lose-answer' })
  await question.getByRole('button', { name: '删除' }).click()
  await page.getByText('照片已从当前衣物移除').waitFor()
  await page.getByText('最近照片（2 张）').waitFor()
  expect(order.items[1]!.images).toEqual([first, second])

  // If the clerk goes back before the last photo has been uploaded, it still appears in the list.
  const arrive = await holdBack(page, /upload-authorize$/)
  await takePhoto(page)
  await press(page, '返回衣物影像')
  await page.getByRole('button', { name: '查看照片 (6)' }).waitFor()
  await arrive()
  await page.getByRole('button', { name: '查看照片 (7)' }).waitFor()
  // A label that is scanned while the order is being read chooses the garment for the next photo.
  const showOrder = await holdBack(page, /laundry\/order\/\d+$/)
  await press(page, '快速拍照')
  await page.getByText('正在加载订单衣物').waitFor()
  await scan(page, order.items[1]!.item_code)
  await showOrder()
  await page.getByText('最近照片（3 张）').waitFor()

  // A picture that is being looked at doesn't turn into another one when the last photo arrives.
  await captureButton(page).waitFor()
  const arriveLater = await holdBack(page, /upload-authorize$/)
  await takePhoto(page)
  await page.getByTitle('点击查看照片').first().click()
  const picture = page.locator('.el-image-viewer__img')
  const address = await picture.getAttribute('src')
  await arriveLater()
  await expect.poll(() => page.locator('li img[src^="blob:"]').count()).toBe(0)
  expect(await picture.getAttribute('src')).toBe(address)
  await page.keyboard.press('Escape')

  // Until the order has been read again, nobody is asked about the photo before the newest one.
  const showLast = await holdBack(page, /laundry\/order\/\d+$/)
  await takePhoto(page)
  await page.getByText('已上传 5').waitFor()
  await page.keyboard.press('Delete')
  await page.getByText('最新一张照片尚未上传完成').waitFor()
  await showLast()
  await page.keyboard.press('Delete')
  await question.getByRole('button', { name: '取消' }).click()

  // While a picture is open, a scan chooses no garment, and the clerk is told.
  await page.getByTitle('点击查看照片').first().click()
  await scan(page, order.items[2]!.item_code)
  await page.getByText('刚才扫描的衣物未选择').waitFor()
  await page.getByText(`衣物编号：${order.items[1]!.item_code}`).waitFor()
})

test('every photo is uploaded once, despite an outage, lost answers and a killed program', async () => {
  const program = await openProgram({ as: 'chain-owner', camera: true })
  const { page, backend } = program
  const order = addOrder(backend.state, { services: ['长袖衬衫'], progress: 'new' })
  await page.clock.install()
  await page.reload()
  await openWorkbench(page, order)

  // The browser still reports that it is online. After some failures the photos stop retrying by themselves.
  const isBackend = ({ origin }: URL) => origin === new URL(backend.address).origin
  await page.route(isBackend, route => route.abort())
  for (let photo = 0; photo < 4; photo++) await takePhoto(page)
  const failures = page.getByText('网络连接失败')
  await expect.poll(() => failures.count()).toBe(4)
  const retries = () =>
    page.evaluate(async scope => (await window.desktop!.listCameraPhotoTasks(scope)).map(task => task.next_retry_at), {
      siteId: 102,
      storeId: order.store_id,
    })
  await expect
    .poll(async () => {
      await page.clock.fastForward(31_000)
      return retries()
    })
    .toEqual([null, null, null, null])
  await page.getByText('网络异常').waitFor()
  await page.getByText('待同步').waitFor()

  for (const path of ['laundry/order/item/*/image/upload-authorize', 'upload/photo/*', 'laundry/order/item/*/image']) {
    backend.misbehave({ method: path.startsWith('upload') ? 'PUT' : 'POST', path, how: 'lose-answer' })
  }
  await page.unroute(isBackend)
  await page.clock.fastForward(15_000)
  await expect.poll(() => photosOf(order)[0]).toBeGreaterThan(0)

  const restarted = await program.restart()
  const waiting = () => restarted.evaluate(async () => (await window.desktop!.getCameraCacheInfo()).pendingPhotos)
  await expect.poll(waiting).toBe(0)
  expect(photosOf(order)).toEqual([4])
})

test('a deleted photo does not come back, and a waiting one is shown whatever it waits for', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', camera: true })
  const order = addOrder(backend.state, { services: ['长袖衬衫', '枕套'], progress: 'new' })
  const garment: CameraPhotoSaveRequest = {
    serverOrigin: 'https://former.example',
    siteId: 102,
    workspaceType: 'STORE',
    workspaceId: order.store_id,
    parentId: order.id,
    targetType: 'ORDER_ITEM',
    targetId: order.items[1]!.id,
    imageType: 'RECEIVE',
  }
  const folder = await page.evaluate(async garment => {
    for (let photo = 0; photo < 2; photo++) {
      await window.desktop!.saveCameraPhoto(garment, new Uint8Array([0xff, 0xd8, 0xff]))
    }
    return (await window.desktop!.getCameraCacheInfo()).directory
  }, garment)
  const taken = (await readdir(folder, { recursive: true })).find(name => name.endsWith('.jpg'))
  await rm(join(folder, taken!))
  await openWorkbench(page, order)
  await scan(page, order.items[1]!.item_code)
  await page.getByText('本地照片文件不存在').waitFor()
  await page.getByText('本地已保存 / 待上传').waitFor()

  await scan(page, order.items[0]!.item_code)
  backend.misbehave({ method: 'POST', path: 'laundry/order/item/*/image', how: 'lose-answer', times: 3 })
  await takePhoto(page)
  await page.getByText('网络连接失败').waitFor()
  // The photo is already part of the order.
  await lookAtPhoneCode(page)
  await page.getByText('已上传 1').waitFor()
  await page.keyboard.press('Delete')
  await page.getByText('最新一张照片尚未上传完成').waitFor()
  const question = page.getByRole('dialog', { name: '删除照片' })
  await expect
    .poll(async () => {
      await page.keyboard.press('Delete')
      return question.isVisible()
    })
    .toBe(true)
  const hasDeleted = await holdBack(page, /image\/\d+$/)
  await question.getByRole('button', { name: '删除' }).click()
  await question.waitFor({ state: 'hidden' })
  // Without it the garment has no photo, so it isn't done yet.
  await page.keyboard.press('Enter')
  await page.getByText('请先为当前衣物拍摄或上传照片').waitFor()
  // Clerks don't wait for the deletion before they take a better photo.
  await page.keyboard.press('Space')
  await hasDeleted()
  await page.getByText('照片已从当前衣物移除').waitFor()
  // Longer than the first retry waits.
  await page.waitForTimeout(6000)
  expect(photosOf(order)).toEqual([1, 0])
})

test('if the camera gives no picture, the user is told why, and can go on', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', camera: true })
  const order = addOrder(backend.state, { services: ['长袖衬衫', '枕套'], progress: 'new' })
  await openWorkbench(page, order)

  // The chosen camera is unplugged, and another one takes its place. While the program still tries to open the former one,
  // the system reports that it is gone.
  await page.evaluate(() => {
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = async asked => {
      if (!JSON.stringify(asked).includes('exact')) return open(asked)
      await new Promise(resolve => setTimeout(resolve, 100))
      throw new DOMException('', 'OverconstrainedError')
    }
    mediaDevices.enumerateDevices = async () => {
      Reflect.deleteProperty(mediaDevices, 'enumerateDevices')
      return [{ kind: 'videoinput', deviceId: 'other' } as MediaDeviceInfo]
    }
    const [track] = (document.querySelector('video')!.srcObject as MediaStream).getVideoTracks()
    track!.dispatchEvent(new Event('ended'))
    mediaDevices.dispatchEvent(new Event('devicechange'))
  })
  await page.getByText('找不到所选摄像头，已改用默认摄像头，请核对画面').waitFor()
  await expect.poll(() => captureButton(page).isEnabled()).toBe(true)

  // This one is unplugged, too. Its last picture must not be taken as a photo of the next garment.
  await page.evaluate(() => {
    const [track] = (document.querySelector('video')!.srcObject as MediaStream).getVideoTracks()
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotReadableError'))
    track!.dispatchEvent(new Event('ended'))
  })
  await page.getByText('摄像头可能正被其他程序占用').waitFor()
  await page.keyboard.press('Space')

  for (const [name, text] of [
    ['NotFoundError', '没有检测到摄像头'],
    ['NotAllowedError', '摄像头权限未授权'],
  ] as const) {
    await page.evaluate(name => {
      navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', name))
    }, name)
    await press(page, '连接摄像头')
    await page.getByText(text).waitFor()
  }

  const importPicture = async (buffer: Buffer, meanwhile?: () => Promise<void>) => {
    const choice = page.waitForEvent('filechooser')
    await press(page, '导入衣物照片')
    const chooser = await choice
    await meanwhile?.()
    await chooser.setFiles({ name: '污渍.png', mimeType: 'image/png', buffer })
  }
  // The import may fail when the clerk is at the next garment. A reminder names this one until it has a photo.
  await importPicture(Buffer.from('damaged'))
  const missing = page.getByText(`衣物 ${order.items[0]!.item_code} 的照片未保存，需重拍：照片本地保存失败`)
  await missing.waitFor()
  await importPicture(Buffer.from(clearPicture, 'base64'))
  await missing.waitFor({ state: 'hidden' })
  await expect.poll(() => photosOf(order)).toEqual([1, 0])
  const stored = [...backend.state.pictures.values()].at(-1)!
  expect(stored.type).toBe('image/jpeg')
  const shade = page.evaluate(
    async bytes => {
      const pen = new OffscreenCanvas(1, 1).getContext('2d')!
      pen.drawImage(await createImageBitmap(new Blob([new Uint8Array(bytes)])), 0, 0)
      return [...pen.getImageData(0, 0, 1, 1).data]
    },
    [...new Uint8Array(await stored.arrayBuffer())],
  )
  expect(await shade, 'What is clear is white').toEqual([255, 255, 255, 255])

  // A typed garment number counts even without Enter, and even if the camera is connected meanwhile.
  await page.getByLabel('扫描衣物编号').fill(order.items[1]!.item_code)
  await importPicture(Buffer.from(clearPicture, 'base64'), async () => {
    await page.evaluate(() => Reflect.deleteProperty(navigator.mediaDevices, 'getUserMedia'))
    await press(page, '连接摄像头')
    await captureButton(page).waitFor()
  })
  await expect.poll(() => photosOf(order)).toEqual([1, 1])

  // The label of another order stands there until a garment is chosen, also if that is the one that is shown.
  await scan(page, 'L1:S102:LI0ANDERE')
  await page.getByText('当前订单中未找到该衣物编号').waitFor()
  await press(page, '重拍上一张')
  await page.getByRole('combobox', { name: '选择本单衣物' }).click({ force: true })
  await page.getByRole('option', { name: order.items[1]!.item_code }).click()
  await takePhoto(page)
  await page.getByText('最近照片（2 张）').waitFor()
  await expect.poll(() => photosOf(order)).toEqual([1, 2])
})

test('the factory photographs a damaged garment, and the store sees the photo', async () => {
  const { page, backend } = await openProgram({ as: 'factory-admin', camera: true })
  const { items } = addOrder(backend.state, { services: ['羊毛大衣', '羊毛大衣'], progress: 'factory' })
  const codes = items.map(({ item_code }) => `L1:S102:${item_code}`)
  await openScreen(page, '入厂')
  await page.getByText(`当前批次：${backend.state.factoryOrders.at(-1)!.handovers[0]!.handover_no}`).waitFor()
  for (const code of codes) await scan(page, code)
  await page.getByText('已扫描 2 / 2 件').waitFor()
  await page.getByRole('tab', { name: /^已扫描/ }).click()
  await page.getByRole('button', { name: '留证' }).first().click()
  await expect.poll(() => captureButton(page).isEnabled()).toBe(true)

  await scan(page, codes[1]!)
  await takePhoto(page)
  // After a label that isn't part of the bag, no photo is taken for the garment before it.
  await scan(page, 'L1:S102:LI0ANDERE')
  await page.keyboard.press('Space')
  await captureButton(page).click()
  await scan(page, codes[0]!)
  await takePhoto(page)
  await expect
    .poll(() => items.map(({ images = [] }) => images.map(image => image.image_type)))
    .toEqual([['DEFECT'], ['DEFECT']])
  await page.getByText('瑕疵留证').waitFor()
  // Enter leads to the next garment, and after the last one back to the check-in.
  await page.keyboard.press('Enter')
  await page.getByText('已切换到下一件衣物').waitFor()
  await page.getByText('瑕疵留证').waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('已扫描 2 / 2 件').waitFor()
})
