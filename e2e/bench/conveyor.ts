import type { Page } from 'playwright-core'
import { newSlots } from '../../dev/backend/conveyors/conveyors'
import { startProgram } from '../program'
import { openOrderDesk, press } from '../steps'
import { milliseconds, slowDown, timeShown } from './timing'

/** Shows the longest possible line, and scrolls through all of it. */
export async function slotsShown(slowdown: number): Promise<string> {
  const { page, backend, stop } = await startProgram({ as: 'chain-owner', motion: true })
  const line = backend.state.conveyors.find(({ store_id }) => store_id === 21)
  line?.slots.push(...newSlots(backend.state, line.slots.length, 10_000))
  await slowDown(page, slowdown)
  await openOrderDesk(page)
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    await page.getByLabel('搜索挂位').fill('009999')
    await press(page, '查询')
    await page.getByText('共 1 个挂位').waitFor()
    await page.getByLabel('搜索挂位').fill('')
    times.push(await timeShown(page.getByRole('button', { name: '查询' }), '.grid button'))
  }
  const blank = await blankFrames(page)
  await stop()
  return `${milliseconds(times)}; ${blank}`
}

/** Counts the frames in which the drawn slots don't fill the visible part. */
const blankFrames = (page: Page) =>
  page.locator('.viewport').evaluate(async viewport => {
    let blank = 0
    for (; viewport.scrollTop + viewport.clientHeight < viewport.scrollHeight - 1; viewport.scrollTop += 700) {
      await new Promise(requestAnimationFrame)
      const { top, bottom } = viewport.getBoundingClientRect()
      const drawn = [...viewport.querySelectorAll('button')].map(button => button.getBoundingClientRect())
      if ((drawn[0]?.top ?? Infinity) > top + 6 || (drawn.at(-1)?.bottom ?? 0) < bottom - 6) blank++
    }
    return blank
  })
