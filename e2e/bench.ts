import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { gzipSync } from 'node:zlib'
import { slotsShown } from './conveyorBench'
import { catalogueFiltered, garmentAdded } from './counterBench'
import { scanShown } from './floorBench'
import { listShown } from './listBench'
import { memoryKept } from './memoryBench'
import { homeShown, reportShown } from './operationsBench'
import { manualRead } from './pdfBench'
import { photoTaken } from './photoBench'
import { pricesShown } from './pricesBench'
import { startProgram } from './program'
import { slowDown } from './slowDown'

interface Measurement {
  what: string
  aim: string
  /** With the processor slowed four times, as in a cheap till. */
  aimSlowed?: string
  measure(slowdown: number): Promise<string>
}

/** The rows of `npm run bench`. */
export const measurements: Measurement[] = [
  {
    what: 'start of the program to a usable login screen',
    aim: 'under 1 s',
    aimSlowed: 'under 2.5 s',
    measure: startToLogin,
  },
  { what: 'script loaded before the login screen, compressed', aim: 'under 250 kB', measure: scriptBeforeLogin },
  {
    what: 'a garment added to a basket of 200, until the next picture',
    aim: 'under 33 ms',
    aimSlowed: 'under 100 ms',
    measure: garmentAdded,
  },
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
    what: 'a line with 10,000 slots, from the last answer to the picture; rows that scrolling leaves blank',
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

/** The middle one of five starts. What comes before the page can't be slowed, so it counts as often instead. */
async function startToLogin(slowdown: number): Promise<string> {
  const program = await startProgram()
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    const page = await program.restart()
    const beforePage = (await page.evaluate(() => performance.timeOrigin)) - program.launchedAt
    await slowDown(page, slowdown)
    const reloadedAt = Date.now()
    await page.reload()
    await page.getByRole('textbox', { name: '账号' }).click()
    times.push(beforePage * slowdown + Date.now() - reloadedAt)
  }
  await program.stop()
  return `${((times.sort((a, b) => a - b)[2] ?? 0) / 1000).toFixed(2)} s`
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
