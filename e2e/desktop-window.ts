import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { type Browser, chromium, type Page } from 'playwright-core'
import { root } from '../dev/build.mjs'

export interface Start {
  /** Holds the built program; its user's folder is made beside it. */
  folder: string
  switches: string[]
  env: Record<string, string>
  motion: boolean
  /** What nobody catches in the page is added here. */
  uncaught: string[]
}

/** What a click on the program's icon does. */
export function launch({ folder, switches, env }: Start): ChildProcess {
  const program = [join(root, 'dev/desktop-shell/electron'), folder, `--user-data-dir=${join(folder, 'user-data')}`]
  // It ends with the flow, also when that was broken off.
  return spawn('setpriv', ['--pdeathsig', 'KILL', ...program, ...switches], {
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...process.env, ...env },
  })
}

/** Starts the program and attaches to its window. */
export async function openWindow(start: Start) {
  const addressFile = join(start.folder, 'user-data/chromium/DevToolsActivePort')
  await rm(addressFile, { force: true })
  const launchedAt = Date.now()
  const shell = launch({ ...start, switches: [...start.switches, '--remote-debugging-port=0'] })
  const address = await debuggingAddress(addressFile, shell)
  const browser = await chromium.connectOverCDP(address)

  /** Ends the program as it is, without the question that a user's closing may bring up. */
  async function close(): Promise<void> {
    if (shell.exitCode !== null || shell.signalCode !== null) return
    const ended = once(shell, 'exit')
    // Fails where the window is closing already.
    const closing = browser.newBrowserCDPSession().then(session => session.send('Browser.close'))
    await closing.catch(() => {})
    await ended
  }
  /** Whoever has seen a page die sees no other one in its place, and has to look afresh. */
  const lookAgain = async () => findPage(await chromium.connectOverCDP(address), start)
  return { page: await findPage(browser, start), launchedAt, close, lookAgain }
}

async function findPage(browser: Browser, { motion, uncaught }: Start): Promise<Page> {
  const page = browser.contexts().flatMap(context => context.pages())[0]
  if (!page) throw new Error('The program has no window.')
  page.setDefaultTimeout(60_000)
  page.on('pageerror', error => uncaught.push(error.stack ?? String(error)))
  if (!motion) await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.waitForURL(/^file:/)
  return page
}

/** Chromium writes down the port that it has chosen. */
async function debuggingAddress(file: string, shell: ChildProcess): Promise<string> {
  while (shell.exitCode === null) {
    const [port, path] = (await readFile(file, 'utf8').catch(() => '')).split('\n')
    if (port && path) return `ws://127.0.0.1:${port}${path}`
    await sleep(10)
  }
  throw new Error(`The program ended with ${shell.exitCode} before its window opened.`)
}
