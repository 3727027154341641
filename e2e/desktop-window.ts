import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { type Browser, chromium, type Page } from 'playwright-core'
import { root } from '../dev/build.mjs'

export interface Start {
  /** The folder of the built program; the user's data is stored there, too. */
  folder: string
  switches: string[]
  env: Record<string, string>
  motion: boolean
  /** Collects errors that nobody catches in the page. */
  uncaught: string[]
}

/** Starts the program like a click on its icon. */
export function launch({ folder, switches, env }: Start): ChildProcess {
  const program = [join(root, 'dev/desktop-shell/electron'), folder, `--user-data-dir=${join(folder, 'user-data')}`]
  // The program ends with the flow, even if that was killed.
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

  /** Closes the program directly, without the question that users may get. */
  async function close(): Promise<void> {
    if (shell.exitCode !== null || shell.signalCode !== null) return
    const ended = once(shell, 'exit')
    // Fails if the window is already closing.
    const closing = browser.newBrowserCDPSession().then(session => session.send('Browser.close'))
    await closing.catch(() => {})
    await ended
  }
  /** After a page has crashed, its connection doesn't see the new one, so another connection is opened. */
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

/** Waits for the file into which Chromium writes its debugging port. */
async function debuggingAddress(file: string, shell: ChildProcess): Promise<string> {
  while (shell.exitCode === null) {
    const [port, path] = (await readFile(file, 'utf8').catch(() => '')).split('\n')
    if (port && path) return `ws://127.0.0.1:${port}${path}`
    await sleep(10)
  }
  throw new Error(`The program ended with ${shell.exitCode} before its window opened.`)
}
