import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { startProgram } from '../program'
import { openScreen } from '../steps'
import { milliseconds, slowDown } from './timing'

/**
 * Measures a manual of 200 pages: the time until its first page is drawn, the time for pages that are scrolled to, and
 * the memory.
 */
export async function manualRead(slowdown: number): Promise<string> {
  const { page, stop } = await startProgram({ as: 'chain-owner' })
  await openScreen(page, '资料')
  const manual = page.getByRole('article').filter({ hasText: '洗护服务标准手册' })
  await slowDown(page, slowdown)
  await manual.getByRole('button', { name: '免费查看' }).click()
  const first = await timeDrawn(page, 1)
  const scrolledTo: number[] = []
  for (let number = 9; number <= 200; number += 10) scrolledTo.push(await timeDrawn(page, number))
  const memory = await memoryOfPage(page)
  await stop()
  return `${milliseconds([first])}; ${milliseconds(scrolledTo)}; ${memory}`
}

/** Waits until a page's heading is drawn: the first page's from the end of the answer, others' from the scrolling. */
const timeDrawn = (page: Page, number: number) =>
  page.evaluate(async number => {
    const canvasOf = () => document.querySelector<HTMLCanvasElement>(`[aria-label="PDF 第 ${number} 页"]`)
    const isDrawn = (canvas: HTMLCanvasElement | null) => {
      const scale = (canvas?.width ?? 0) / 595
      if (!canvas || !scale) return false
      const heading = [72, 75, 200, 30].map(place => Math.round(place * scale)) as [number, number, number, number]
      const { data } = canvas.getContext('2d')?.getImageData(...heading) ?? { data: [] }
      return data.some((alpha, at) => at % 4 === 3 && alpha > 200 && (data[at - 1] ?? 255) < 100)
    }
    const scrolledAt = performance.now()
    if (number > 1) canvasOf()?.scrollIntoView()
    while (!isDrawn(canvasOf())) await new Promise(requestAnimationFrame)
    const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const answer = answers.find(({ name }) => name.includes('/preview'))
    return performance.now() - (number > 1 ? scrolledAt : (answer?.responseEnd ?? NaN))
  }, number)

/** Memory of the whole process, since pictures aren't part of the script's heap. */
async function memoryOfPage(page: Page): Promise<string> {
  const devTools = await page.context().browser()?.newBrowserCDPSession()
  const { processInfo = [] } = (await devTools?.send('SystemInfo.getProcessInfo')) ?? {}
  const pages = processInfo.filter(({ type }) => type === 'renderer')
  const sizes = pages.map(async ({ id }) => /VmRSS:\s+(\d+)/.exec(await readFile(`/proc/${id}/status`, 'utf8'))?.[1])
  return `${Math.round(Math.max(...(await Promise.all(sizes)).map(Number)) / 1000)} MB`
}
