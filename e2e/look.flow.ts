import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openProgram } from './flow'
import { openOrderDesk } from './steps'

/** Runs in the page: lists what is too small, too faint, cut off or out of reach. */
function flaws(): string[] {
  if (document.querySelector('main :is([aria-busy="true"], .is-loading)')) return ['still loading']
  const found = new Set<string>()
  const name = (part: Element) => (part.getAttribute('aria-label') ?? part.textContent).trim().slice(0, 20)

  const pen = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
  function lightness(...coats: string[]): number {
    for (const coat of coats) {
      pen.fillStyle = coat
      pen.fillRect(0, 0, 1, 1)
    }
    const [red = 0, green = 0, blue = 0] = [...pen.getImageData(0, 0, 1, 1).data].map(value =>
      value <= 10 ? value / 3294 : ((value / 255 + 0.055) / 1.055) ** 2.4,
    )
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05
  }

  for (const part of document.querySelectorAll<HTMLElement>('#app *')) {
    const hasWords = [...part.childNodes].some(node => node.nodeType === Node.TEXT_NODE && node.textContent?.trim())
    // Disabled buttons may be faint, and paper and phones are shown at their own scale.
    if (!hasWords || !part.checkVisibility() || part.closest(':disabled, .is-disabled, .paper, .phone, svg')) continue
    const { color, fontSize } = getComputedStyle(part)
    if (parseFloat(fontSize) < 13) found.add(`${fontSize}: ${name(part)}`)
    const grounds: string[] = []
    for (let at: Element | null = part; at; at = at.parentElement) grounds.unshift(getComputedStyle(at).backgroundColor)
    const [dark = 1, light = 1] = [lightness('white', ...grounds), lightness(color)].sort((a, b) => a - b)
    if (light / dark < 4.5) found.add(`contrast ${(light / dark).toFixed(1)}: ${name(part)}`)
  }

  for (const part of document.querySelectorAll<HTMLElement>('main :is(button, a, [role="button"])')) {
    part.scrollIntoView({ block: 'center', inline: 'nearest' })
    const { left, right, top, bottom, width, height } = part.getBoundingClientRect()
    const isHit = (x: number, y: number) => part.contains(document.elementFromPoint(x, y))
    const [x, y] = [left + width / 2, top + height / 2]
    if (!isHit(x, y) || !isHit(x, top + 1) || !isHit(x, bottom - 1)) continue
    // The pixel behind its last one is a neighbour's.
    if (![-17, 16].every(step => isHit(x + step, y) && isHit(x, y + step))) found.add(`small: ${name(part)}`)
    if (right > innerWidth) found.add(`outside: ${name(part)}`)
  }

  // States, numbers and headings of a table may neither be cut off nor lie behind its last column; names may.
  for (const cell of document.querySelectorAll('main table :is(th, td)')) {
    const row = cell.parentElement!
    const isHeld = row.lastElementChild !== cell && getComputedStyle(row.lastElementChild!).position === 'sticky'
    const end = isHeld ? row.lastElementChild!.getBoundingClientRect().left : Infinity
    const texts = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode.textContent!.trim()
      const part = texts.currentNode.parentElement!
      const isNumber = /\d/.test(text) && text.length < 20
      if (!text || !(isNumber || cell.matches('th') || part.closest('.chip, .el-tag, mark'))) continue
      const range = new Range()
      range.selectNodeContents(texts.currentNode)
      const { left, right, width } = range.getBoundingClientRect()
      let isCut = right > end + 1
      for (let at = part; !isCut && at !== row; at = at.parentElement!) {
        const frame = at.getBoundingClientRect()
        isCut = getComputedStyle(at).overflowX !== 'visible' && (right > frame.right + 1 || left < frame.left - 1)
      }
      if (isCut && width) found.add(`cut off: ${text}`)
    }
  }
  return [...found]
}

const hasNoFlaws = (page: Page, screen: string) =>
  expect
    .poll(async () => ({ screen, flaws: await page.evaluate(flaws) }), { timeout: 10_000 })
    .toEqual({ screen, flaws: [] })

async function eachScreen(page: Page, entries: Locator): Promise<void> {
  await entries.first().waitFor()
  for (const entry of await entries.all()) {
    await entry.click()
    await entry.and(page.locator('[aria-current]')).waitFor()
    const screen = await entry.innerText()
    await hasNoFlaws(page, screen)
    const tabs = page.locator('main').getByRole('tablist').first().getByRole('tab')
    for (let at = 1; at < (await tabs.count()); at++) {
      const name = await tabs.nth(at).innerText()
      await tabs.nth(at).click()
      await hasNoFlaws(page, `${screen}, ${name}`)
    }
  }
}

const size = { width: 1280, height: 672 }

test.each(['chain-owner', 'factory-admin'])('on a small screen %s can read and hit everything', async as => {
  const { page } = await openProgram({ as, size })
  await eachScreen(page, page.getByRole('navigation', { name: '主导航' }).getByRole('button'))
  await eachScreen(page, page.getByRole('navigation', { name: '设置分类' }).getByRole('button'))
})

test('on a small screen the list shows how long an order has waited, and that it has a remark', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', size })
  for (const order of backend.state.orders.filter(({ order_status }) => order_status === 'READY')) {
    order.create_time -= 130 * 86_400
    Object.assign(order.items[0]!, { remark: '袖口有油渍' })
  }
  await openOrderDesk(page)
  await page.getByRole('tab', { name: '待取衣' }).click()
  await page.getByText('逾期未取 13').first().waitFor()
  await hasNoFlaws(page, '待取衣')
})
