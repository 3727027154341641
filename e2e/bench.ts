import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { gzipSync } from 'node:zlib'
import { catalogueFiltered, garmentAdded } from './counterBench'
import { listShown } from './listBench'
import { memoryKept } from './memoryBench'
import { startProgram } from './program'

interface Measurement {
  what: string
  aim: string
  measure(): Promise<string>
}

/** The rows of `npm run bench`. */
export const measurements: Measurement[] = [
  { what: 'start of the program to a usable login screen', aim: 'under 1.5 s', measure: startToLogin },
  { what: 'script loaded before the login screen, compressed', aim: 'under 250 kB', measure: scriptBeforeLogin },
  { what: 'a garment added to a basket of 200, until the next picture', aim: 'under 33 ms', measure: garmentAdded },
  { what: 'script for a key press that filters 5,000 services', aim: 'under 16 ms', measure: catalogueFiltered },
  { what: 'a list of 100 orders, from answer to picture', aim: 'under 100 ms', measure: listShown },
  { what: 'memory kept after 50 and after 150 orders', aim: 'flat', measure: memoryKept },
]

/** The middle one of five starts. */
async function startToLogin(): Promise<string> {
  const program = await startProgram()
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    await program.restart()
    await program.page.getByRole('textbox', { name: '账号' }).click()
    times.push(Date.now() - program.launchedAt)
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
