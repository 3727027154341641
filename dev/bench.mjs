// Measures the production build in the real window and prints the results beside the aims. A missed aim is no failure.
import { join } from 'node:path'
import { build, root } from './build.mjs'
import { prepare, prepareChromium } from './prepare.mjs'

await prepare()
await prepareChromium()
await build()
const { runnerImport } = await import('vite')
const { module } = await runnerImport(join(root, 'e2e/bench/measurements.ts'))
const table = {}
for (const { what, aim, aimSlowed, measure } of module.measurements) {
  table[what] = { aim, measured: await measure(1) }
  if (aimSlowed) Object.assign(table[what], { 'aim, slowed': aimSlowed, 'measured, slowed': await measure(4) })
}
console.table(table)
process.exit()
