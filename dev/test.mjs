// Everything that must hold before a change goes in: types, linter, format, rules, and flows in the real window.
import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { root } from './build.mjs'
import { prepare } from './prepare.mjs'

const checks = {
  'types of the interface': ['vue-tsc', '--noEmit', '-p', 'renderer'],
  'types of the host and the tools': ['tsc', '--noEmit'],
  linter: ['eslint', '.', '--cache', '--cache-location', 'node_modules/.cache/eslint'],
  format: ['prettier', '--check', '.', '--cache', '--log-level', 'warn'],
}

prepare()

const reports = mkdtempSync(join(tmpdir(), 'test-'))
const report = join(reports, 'vitest.json')
const checking = Object.entries(checks).map(async ([name, command]) => ({ name, ...(await run(command, 'pipe')) }))
const tests = await run(['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile=${report}`], 'inherit')

let failed = tests.code !== 0
for (const { name, code, output } of await Promise.all(checking)) {
  console.log(`${code === 0 ? '✓' : '✗'} ${name}`)
  if (code !== 0) console.log(output)
  failed ||= code !== 0
}
console.log(`\n${summary()}`)
rmSync(reports, { recursive: true })
process.exitCode = failed ? 1 : 0

function run([program, ...args], stdout) {
  const child = spawn(join(root, 'node_modules/.bin', program), args, {
    cwd: root,
    stdio: ['ignore', stdout, stdout],
    shell: process.platform === 'win32',
  })
  let output = ''
  child.stdout?.on('data', data => (output += data))
  child.stderr?.on('data', data => (output += data))
  return new Promise(resolve => child.once('close', code => resolve({ code, output })))
}

/** What fails outside a test counts as one failure: a file that doesn't load, or the run itself. */
function summary() {
  const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(report, 'utf8'))
  const unloaded = testResults.filter(
    ({ status, assertionResults }) => status === 'failed' && !assertionResults.some(test => test.status === 'failed'),
  )
  const failures = numFailedTests + unloaded.length
  return `${numPassedTests} passed, ${tests.code === 0 ? failures : failures || 1} failed`
}
