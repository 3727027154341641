// What people do in many flows. Each step ends when the program is ready for the next one.
import jsQR from 'jsqr'
import type { Locator, Page, Request, Route } from 'playwright-core'
import { everybodysPassword } from '../dev/backend/accounts/accounts'

export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()

/** What leads to the screen, as the navigation names it. */
export const screenEntry = (page: Page, name: string) =>
  page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name, exact: true })

export async function openScreen(page: Page, name: string): Promise<void> {
  const entry = screenEntry(page, name)
  await entry.click()
  // Until then the screen before it stands there, and may have what the flow looks for next.
  await entry.and(page.locator('[aria-current]')).waitFor()
}

/**
 * Keys with a scanner's times, however long a busy machine takes to send them. This one ends with two Enters. Nobody
 * has the next label, or a finger on a key, before a quarter of a second has passed. `meanwhile` happens in its midst.
 */
export async function scan(page: Page, code: string, meanwhile?: () => Promise<void>): Promise<void> {
  const keyboard = await page.context().newCDPSession(page)
  // Nobody scans with a finger on a key.
  await page.waitForTimeout(100)
  const start = Date.now() / 1000
  const keys = [...code, '\r', '\r']
  for (const [at, char] of keys.entries()) {
    if (at === code.length >> 1) await meanwhile?.()
    const isEnter = char === '\r'
    const key = { key: isEnter ? 'Enter' : char, windowsVirtualKeyCode: isEnter ? 13 : 0 }
    const timestamp = start + at / 500
    await keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', text: char, timestamp, ...key })
    await keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', timestamp, ...key })
  }
  await keyboard.detach()
  await page.waitForTimeout(Math.max(0, start * 1000 + keys.length * 2 + 250 - Date.now()))
}

/** A scanner types wherever the cursor is: scan when it is here. */
export const hasCursor = async (field: Locator) =>
  field.page().waitForFunction(input => input === document.activeElement, await field.elementHandle())

/** As fast as fingers are for long: any faster, and the program takes it for a scanner. */
export const type = (page: Page, text: string) => page.keyboard.type(text, { delay: 80 })

/** Presses what closes the window, which may be gone before it can say that it was pressed. */
export const closeWith = (button: Locator) =>
  Promise.all([button.page().waitForEvent('close'), button.click().catch(() => {})])

/** By the mouse's back button; told what would be lost, one stays. */
export async function almostLeave(page: Page, loss: string): Promise<void> {
  await page.evaluate(() => history.back())
  const question = page.getByRole('dialog', { name: '离开当前页面' })
  await question.getByText(loss).waitFor()
  await press(page, '留下')
  // Until then it takes the next scan.
  await question.waitFor({ state: 'hidden' })
}

export async function openOrderDesk(page: Page): Promise<void> {
  await openScreen(page, '订单')
  await page.getByRole('row').nth(1).waitFor()
}

export const openCounter = (page: Page) => openScreen(page, '收衣')

/** The other house sits down at the computer. */
export async function changeUser(page: Page, from: string, to: string): Promise<void> {
  await page.getByRole('button', { name: from }).click()
  await page.getByText('退出登录').click()
  await page.getByRole('button', { name: '退出', exact: true }).click()
  // The cursor goes to the password of who was here last, and takes along what is typed at that moment.
  await page.locator('input:focus').waitFor()
  await page.getByPlaceholder('请输入账号', { exact: true }).fill(to)
  await page.getByPlaceholder('请输入登录密码').fill(everybodysPassword)
  await page.getByRole('button', { name: '登录', exact: true }).click()
}

/** Whose order it is. A press opens the choice of customers. */
export const customerCard = (page: Page) => page.locator('button.customer')

export async function takeGuest(page: Page, mobile: string, name?: string): Promise<void> {
  await customerCard(page).click()
  await page.getByRole('tab', { name: '散客开单' }).click()
  if (name) await page.getByLabel('散客姓名').fill(name)
  await page.getByLabel('散客手机号').fill(mobile)
  await page.keyboard.press('Enter')
  await customerCard(page).getByText(mobile).waitFor()
}

/** Each as it is offered first. */
export async function addGarments(page: Page, ...names: string[]): Promise<void> {
  // It stays until the customer's prices are there, though the card names them already.
  await page.getByRole('dialog', { name: '选择开单顾客' }).waitFor({ state: 'hidden' })
  const taken = Number((await page.getByText(/已选 \d+ 件/).innerText()).replace(/\D/g, ''))
  for (const [at, name] of names.entries()) {
    await page.getByLabel('搜索服务项目名称').fill(name)
    await page.locator('button.card', { hasText: name }).first().waitFor()
    // Two keys, one right after the other.
    await page.keyboard.press('Enter')
    await page.keyboard.press('Control+Enter')
    await page.getByText(`已选 ${taken + at + 1} 件`).waitFor()
    await page.getByRole('dialog', { name: '选择服务项目' }).waitFor({ state: 'hidden' })
  }
}

/** Takes in the garments, which are paid for later. */
export async function leaveUnpaid(page: Page, ...garments: string[]): Promise<void> {
  await addGarments(page, ...garments)
  await press(page, /^收款/)
  await press(page, '未付款开单')
  await page.getByRole('heading', { name: '未付款开单成功' }).first().waitFor()
}

export async function openPrintSettings(page: Page): Promise<void> {
  await openScreen(page, '设置')
  await press(page, '打印设置')
}

/** For one of the roles that the print settings have tabs for. */
export async function choosePrinter(page: Page, role: string, printer: string): Promise<void> {
  await page.getByRole('tab', { name: role }).click()
  await page.getByRole('combobox', { name: '系统打印机' }).click({ force: true })
  await page.getByRole('option', { name: printer }).click()
  await page.getByText('停用后保留配置').click()
}

/** What a phone reads from the picture. */
export async function codeIn(picture: Locator): Promise<string> {
  const { data, width, height } = await picture.evaluate((image: HTMLImageElement) => {
    const canvas = document.createElement('canvas')
    canvas.width = image.naturalWidth
    canvas.height = image.naturalHeight
    const pen = canvas.getContext('2d')!
    pen.drawImage(image, 0, 0)
    const { data, width, height } = pen.getImageData(0, 0, canvas.width, canvas.height)
    return { data: [...data], width, height }
  })
  return jsQR(new Uint8ClampedArray(data), width, height)!.data
}

interface Held {
  /** The back-end does at once what is asked, and only its answer is kept. */
  answered?: boolean
  /** How many are kept: all unless said. */
  times?: number
}

/**
 * Keeps what the address matches on its way until the function that it gives is called, however slow the machine is.
 * That one ends when the page has the answers and shows what has come of them; a message that soon goes is awaited
 * beside it.
 */
export async function holdBack(
  page: Page,
  address: RegExp,
  { answered, times }: Held = {},
): Promise<() => Promise<void>> {
  const held: Request[] = []
  let begin = () => {}
  const hasBegun = new Promise<void>(resolve => (begin = resolve))
  let free = () => {}
  const isFree = new Promise<void>(resolve => (free = resolve))
  const keep = async (route: Route) => {
    held.push(route.request())
    begin()
    const response = answered && (await route.fetch())
    await isFree
    await (response ? route.fulfill({ response }) : route.continue())
  }
  await page.route(address, keep, { times })
  return async () => {
    await hasBegun
    free()
    for (const request of [...held]) await (await request.response())?.finished()
    await page.evaluate(() => new Promise(resolve => requestAnimationFrame(() => requestIdleCallback(resolve))))
  }
}

/** A card pays for one garment, and a coupon takes something off the rest. */
export async function redeem(page: Page, card: string, coupon: string): Promise<void> {
  await press(page, '卡项')
  await page.getByRole('combobox', { name: '选择卡项权益' }).click()
  await page.getByRole('option', { name: card }).click()
  await press(page, '确认使用卡项')
  await press(page, '优惠券')
  await page.getByText(coupon).click()
  await press(page, '确认使用')
}
