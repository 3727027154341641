// Everything that must hold before a change goes in: types, linter, format, rules, and flows in the real window.
import { spawn, spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { root } from './build.mjs'
import { prepare } from './prepare.mjs'

const checks = {
  'types of the interface': ['vue-tsc/bin/vue-tsc.js', '--noEmit', '-p', 'renderer'],
  'types of the host and the tools': ['typescript/bin/tsc', '--noEmit'],
  linter: ['eslint/bin/eslint.js', '.', '--cache', '--cache-location', 'node_modules/.cache/eslint'],
  format: ['prettier/bin/prettier.cjs', '--check', '.', '--cache', '--log-level', 'warn'],
}
const vitest = ['vitest/vitest.mjs', 'run', '--reporter=default', '--reporter=json']
const hasFlows = process.platform === 'linux'

await prepare()
// Only root can set up printers for the flows. A password that is given now holds for the whole run.
if (hasFlows && process.getuid() !== 0) spawnSync('sudo', ['true'], { stdio: 'inherit' })

const reports = mkdtempSync(join(tmpdir(), 'test-'))
const report = join(reports, 'vitest.json')
const checking = Object.entries(checks).map(async ([name, command]) => ({ name, ...(await run(command, 'pipe')) }))
const projects = hasFlows ? [] : ['--project=rules']
const tests = await run([...vitest, `--outputFile=${report}`, ...projects], 'inherit')

let failed = tests.code !== 0
for (const { name, code, output } of await Promise.all(checking)) {
  console.log(`${code === 0 ? '✓' : '✗'} ${name}`)
  if (code !== 0) console.log(output)
  failed ||= code !== 0
}
console.log(`\n${summary()}`)
rmSync(reports, { recursive: true })
process.exitCode = failed ? 1 : 0

/**
 * Runs a package's script with Node and not with the command that npm makes for it: on Windows that needs a shell,
 * which splits paths at spaces.
 */
function run([program, ...args], stdout) {
  const command = [join(root, 'node_modules', program), ...args]
  const child = spawn(process.execPath, command, { cwd: root, stdio: ['ignore', stdout, stdout] })
  let output = ''
  child.stdout?.on('data', data => (output += data))
  child.stderr?.on('data', data => (output += data))
  return new Promise(resolve => child.once('close', code => resolve({ code, output })))
}

/** Failures outside of tests, such as a file that doesn't load, or of the run itself count as one each. */
function summary() {
  const { numPassedTests, numFailedTests, numPendingTests, testResults } = JSON.parse(readFileSync(report, 'utf8'))
  const unloaded = testResults.filter(
    ({ status, assertionResults }) => status === 'failed' && !assertionResults.some(test => test.status === 'failed'),
  )
  const failures = numFailedTests + unloaded.length
  const outcome = `${numPassedTests} passed, ${tests.code === 0 ? failures : failures || 1} failed`
  const leftOut = ['the flows', ...(numPendingTests ? [`${numPendingTests} other tests`] : [])].join(' and ')
  return hasFlows ? outcome : `${outcome}; not run, since they need Linux or WSL: ${leftOut}`
}
