import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { slotsShown } from './conveyor'
import { catalogueFiltered, counterOpened, garmentAdded } from './counter'
import { scanShown } from './floor'
import { listShown } from './list'
import { memoryKept } from './memory'
import { homeShown, reportShown } from './operations'
import { manualRead } from './pdf'
import { photoTaken } from './photo'
import { pricesShown } from './prices'
import { startProgram } from '../program'
import { slowDown } from './timing'

interface Measurement {
  what: string
  aim: string
  /** The aim with the processor slowed down four times, like that of a cheap till. */
  aimSlowed?: string
  measure(slowdown: number): Promise<string>
}

/** What `npm run bench` measures. */
export const measurements: Measurement[] = [
  {
    what: 'start to a usable login screen, without the browser’s own start',
    aim: 'under 0.35 s',
    aimSlowed: 'under 1 s',
    measure: startToLogin,
  },
  { what: 'script loaded before the login screen, compressed', aim: 'under 250 kB', measure: scriptBeforeLogin },
  {
    what: 'a garment added to a basket of 200, until the next picture',
    aim: 'under 33 ms',
    aimSlowed: 'under 100 ms',
    measure: garmentAdded,
  },
  { what: 'the counter with 5,000 services, from answer to first garment', aim: '', measure: counterOpened },
  {
    what: 'script for a key press that filters 5,000 services',
    aim: 'under 16 ms',
    aimSlowed: 'under 50 ms',
    measure: catalogueFiltered,
  },
  {
    what: 'a list of 100 orders, from answer to picture',
    aim: 'under 75 ms',
    aimSlowed: 'under 250 ms',
    measure: listShown,
  },
  {
    what: 'a line with 10,000 slots, from the last answer to the picture; frames with blank rows while it scrolls',
    aim: 'under 75 ms; 0',
    aimSlowed: 'under 250 ms; 0',
    measure: slotsShown,
  },
  {
    what: 'a plan of 2,000 prices, from answer to picture; script for a key press that filters them',
    aim: 'under 75 ms; 16 ms',
    aimSlowed: 'under 250 ms; 50 ms',
    measure: pricesShown,
  },
  {
    what: 'home, from answer to picture',
    aim: 'under 75 ms',
    aimSlowed: 'under 250 ms',
    measure: homeShown,
  },
  {
    what: 'a report of 90 days, from answer to picture',
    aim: 'under 75 ms',
    aimSlowed: 'under 250 ms',
    measure: reportShown,
  },
  {
    what: 'a scan in a sheet of 200 garments, from answer to picture',
    aim: 'under 33 ms',
    aimSlowed: 'under 100 ms',
    measure: scanShown,
  },
  {
    what: 'a manual of 200 pages: the first from its answer, one scrolled to, the memory of the page’s process',
    aim: 'under 500 ms; 100 ms; 800 MB',
    measure: manualRead,
  },
  {
    what: 'from the key that takes a photo to the next garment',
    aim: 'under 300 ms',
    measure: photoTaken,
  },
  { what: 'memory kept after 50 and after 150 orders', aim: 'flat', measure: memoryKept },
]

/**
 * The median of five starts: the host until it opens its window, and then the page until the login can be used. Only
 * the page can be slowed down, so the host's time is multiplied instead.
 */
async function startToLogin(slowdown: number): Promise<string> {
  const program = await startProgram()
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    const page = await program.restart()
    const host = (await browserStart(page)) - program.launchedAt
    await slowDown(page, slowdown)
    const reloadedAt = Date.now()
    await page.reload()
    await page.getByRole('textbox', { name: '账号' }).click()
    times.push(host * slowdown + Date.now() - reloadedAt)
  }
  await program.stop()
  return `${((times.sort((a, b) => a - b)[2] ?? 0) / 1000).toFixed(2)} s`
}

/** When the browser's process started, in milliseconds. */
async function browserStart(page: Page): Promise<number> {
  const devTools = await page.context().browser()?.newBrowserCDPSession()
  const { processInfo = [] } = (await devTools?.send('SystemInfo.getProcessInfo')) ?? {}
  const { id } = processInfo.find(({ type }) => type === 'browser') ?? {}
  const [process, uptime] = await Promise.all([readFile(`/proc/${id}/stat`, 'utf8'), readFile('/proc/uptime', 'utf8')])
  // The 20th figure behind the name in brackets, in hundredths of a second since the computer's start.
  const startedAt = Number(process.split(') ')[1]?.split(' ')[19]) / 100
  return Date.now() - (parseFloat(uptime) - startedAt) * 1000
}

async function scriptBeforeLogin(): Promise<string> {
  const program = await startProgram()
  const scripts = new Set<string>()
  program.page.on('request', request => request.resourceType() === 'script' && scripts.add(request.url()))
  await program.page.reload()
  await program.page.getByRole('textbox', { name: '账号' }).click()
  const sizes = await Promise.all([...scripts].map(async url => gzipSync(await readFile(fileURLToPath(url))).length))
  await program.stop()
  return `${Math.round(sizes.reduce((sum, size) => sum + size, 0) / 1000)} kB`
}
