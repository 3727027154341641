// Steps that many flows need. Each one ends when the program is ready for the next.
import jsQR from 'jsqr'
import type { Locator, Page, Request, Route } from 'playwright-core'
import { everybodysPassword } from '../dev/backend/accounts/accounts'

export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()

/** The button that opens a screen, by its name in the navigation. */
export const screenEntry = (page: Page, name: string) =>
  page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name, exact: true })

export async function openScreen(page: Page, name: string): Promise<void> {
  const entry = screenEntry(page, name)
  await entry.click()
  // Waits for the new screen: the former one may contain what the flow looks for next.
  await entry.and(page.locator('[aria-current]')).waitFor()
}

/**
 * Types a code with the timing of a scanner, even on a slow machine. It ends with two Enters, as some scanners do, and
 * then waits for a quarter of a second, since no person scans or types sooner. `meanwhile` runs in the middle of the code.
 */
export async function scan(page: Page, code: string, meanwhile?: () => Promise<void>): Promise<void> {
  const keyboard = await page.context().newCDPSession(page)
  // A moment without keys before the scan, as with a person.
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

/** Waits until the field has the cursor. Scanners type wherever that is, so call it before a scan. */
export const hasCursor = async (field: Locator) =>
  field.page().waitForFunction(input => input === document.activeElement, await field.elementHandle())

/** Types as fast as a person does at best. Faster input would be taken for a scanner's. */
export const type = (page: Page, text: string) => page.keyboard.type(text, { delay: 80 })

/** Presses a button that closes the window. The click may fail, since the window can be gone before it is reported. */
export const closeWith = (button: Locator) =>
  Promise.all([button.page().waitForEvent('close'), button.click().catch(() => {})])

/** Presses the mouse's back button, and stays on the page when asked about what would be lost. */
export async function almostLeave(page: Page, loss: string): Promise<void> {
  await page.evaluate(() => history.back())
  const question = page.getByRole('dialog', { name: '离开当前页面' })
  await question.getByText(loss).waitFor()
  await press(page, '留下')
  // Until the question is closed, it would take the next scan.
  await question.waitFor({ state: 'hidden' })
}

export async function openOrderDesk(page: Page): Promise<void> {
  await openScreen(page, '订单')
  await page.getByRole('row').nth(1).waitFor()
}

export const openCounter = (page: Page) => openScreen(page, '收衣')

/** Signs out, and signs in as another user. */
export async function changeUser(page: Page, from: string, to: string): Promise<void> {
  await page.getByRole('button', { name: from }).click()
  await page.getByText('退出登录').click()
  await page.getByRole('button', { name: '退出', exact: true }).click()
  // After signing out, the cursor moves to the password field. Typing before that would end up there.
  await page.locator('input:focus').waitFor()
  await page.getByPlaceholder('请输入账号', { exact: true }).fill(to)
  await page.getByPlaceholder('请输入登录密码').fill(everybodysPassword)
  await page.getByRole('button', { name: '登录', exact: true }).click()
}

/** Shows the order's customer; a press opens the choice of customers. */
export const customerCard = (page: Page) => page.locator('button.customer')

export async function takeGuest(page: Page, mobile: string, name?: string): Promise<void> {
  await customerCard(page).click()
  await page.getByRole('tab', { name: '散客开单' }).click()
  if (name) await page.getByLabel('散客姓名').fill(name)
  await page.getByLabel('散客手机号').fill(mobile)
  await page.keyboard.press('Enter')
  await customerCard(page).getByText(mobile).waitFor()
}

/** Adds garments to the basket, each with its default options. */
export async function addGarments(page: Page, ...names: string[]): Promise<void> {
  // The dialog stays open until the customer's prices are loaded, although the card shows the customer already.
  await page.getByRole('dialog', { name: '选择开单顾客' }).waitFor({ state: 'hidden' })
  const taken = Number((await page.getByText(/已选 \d+ 件/).innerText()).replace(/\D/g, ''))
  for (const [at, name] of names.entries()) {
    await page.getByLabel('搜索服务项目名称').fill(name)
    await page.locator('button.card', { hasText: name }).first().waitFor()
    // The keys follow each other directly, as with a quick clerk.
    await page.keyboard.press('Enter')
    await page.keyboard.press('Control+Enter')
    await page.getByText(`已选 ${taken + at + 1} 件`).waitFor()
    await page.getByRole('dialog', { name: '选择服务项目' }).waitFor({ state: 'hidden' })
  }
}

/** Takes in garments without a payment. */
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

/** Chooses the printer for one of the tabs in the print settings, and switches it on. */
export async function choosePrinter(page: Page, role: string, printer: string): Promise<void> {
  await page.getByRole('tab', { name: role }).click()
  await page.getByRole('combobox', { name: '系统打印机' }).click({ force: true })
  await page.getByRole('option', { name: printer }).click()
  await page.getByText('启用打印机').click()
}

/** Reads the QR code in a picture, as a phone does. */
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
  /** The back-end carries out the requests at once, and only their answers are held back. */
  answered?: boolean
  /** How many requests are held back; all by default. */
  times?: number
}

/**
 * Holds back requests whose address matches, until the returned function is called. That one ends when the page has
 * shown the answers. A message that is shown only briefly must be awaited together with it: afterwards it may be gone.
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
  // A busy page hears of the route late. Its next request could still go past it, and the flow would wait forever.
  await isIdle(page)
  return async () => {
    await hasBegun
    free()
    for (const request of [...held]) await (await request.response())?.finished()
    await isIdle(page)
  }
}

/** Ends when the page has nothing left to do. */
const isIdle = (page: Page) =>
  page.evaluate(() => new Promise(resolve => requestAnimationFrame(() => requestIdleCallback(resolve))))

/** Uses a card for one garment, and a coupon for the rest. */
export async function redeem(page: Page, card: string, coupon: string): Promise<void> {
  await press(page, '卡项')
  await page.getByRole('combobox', { name: '选择卡项权益' }).click()
  await page.getByRole('option', { name: card }).click()
  await press(page, '确认使用卡项')
  await press(page, '优惠券')
  await page.getByText(coupon).click()
  await press(page, '确认使用')
}
