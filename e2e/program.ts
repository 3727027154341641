import { once } from 'node:events'
import { appendFile, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { everybodysPassword } from '../dev/backend/accounts/accounts'
import { startBackend } from '../dev/backend/server'
import { copyProgram } from '../dev/build.mjs'
import { startVirtualDisplay } from '../dev/virtual-display.mjs'
import type { LoginResult } from '../renderer/api/account'
import type { PersistedAuth } from '../renderer/core/persistedAuth'
import { launch, openWindow, type Start } from './desktop-window'

export interface Options {
  /** User name of the account that is signed in from the start. */
  as?: string
  /** Runs like an installed program instead of a developer's. */
  packaged?: boolean
  /** Adds a camera that shows a test picture. */
  camera?: boolean
  /** Shows the animations of dialogs and menus, which are otherwise switched off. */
  motion?: boolean
  /** Size of the screen, which the window fills; 1440 × 900 by default. */
  size?: { width: number; height: number }
}

export type Program = Awaited<ReturnType<typeof startProgram>>

/** Starts the program with its own back-end, screen and user folder. */
export async function startProgram(options: Options = {}) {
  const { as, packaged, camera, motion = false, size = { width: 1440, height: 900 } } = options
  const folder = await mkdtemp(join(tmpdir(), 'program-'))
  const downloads = join(folder, 'downloads')
  const [backend, display] = await Promise.all([startBackend({ port: 0 }), startVirtualDisplay(size)])
  // On a busy machine, a request that is held back for a few steps would otherwise be given up after 15 seconds.
  copyProgram(folder, { adminApiUrl: backend.address, requestTimeout: '60000' })
  if (as) await appendFile(join(folder, 'build/renderer/settings.js'), await signIn(backend.address, as))
  // Addresses and folders that the program wants to open are only written to a file.
  const opened = join(folder, 'opened')
  await writeFile(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> '${opened}'\n`, { mode: 0o755 })

  const start: Start = {
    folder,
    motion,
    uncaught: [],
    switches: camera ? ['--use-fake-device-for-media-stream'] : [],
    env: {
      DISPLAY: display.name,
      // Without a locale, as in many containers, Chromium drops Chinese names of files.
      LC_ALL: 'C.UTF-8',
      XDG_DOWNLOAD_DIR: downloads,
      PATH: `${folder}:${process.env.PATH}`,
      ...(packaged && { ELECTRON_FORCE_IS_PACKAGED: 'true' }),
    },
  }
  let shown = await openWindow(start)
  if (size.width > 1440) await shown.page.evaluate(() => window.desktop?.toggleMaximizeWindow())

  return {
    backend,
    userData: join(folder, 'user-data'),
    /** Errors in the page that nobody has caught. */
    uncaught: start.uncaught,
    /** The folder that the save dialog suggests. */
    downloads,
    /** Name of the X display, for tools such as xdotool. */
    display: display.name,
    /** The page in the program's window. After `restart` it is another one. */
    get page(): Page {
      return shown.page
    },
    get launchedAt(): number {
      return shown.launchedAt
    },
    /** The system dialog that is open. */
    get dialog() {
      return shown.page.locator('desktop-dialog dialog')
    },
    /** Presses a button of the system dialog. */
    async answerDialog(button: string): Promise<void> {
      await this.dialog.getByRole('button', { name: button }).click()
    },
    /** Addresses and folders that the program asked the system to open. */
    opened: async () => (await readFile(opened, 'utf8').catch(() => '')).split('\n').filter(Boolean),
    /** Starts the program a second time for the same user, and returns the exit code. */
    startAgain: async (): Promise<number> => (await once(launch(start), 'exit'))[0],
    /** Crashes the page, and returns the one that the program then opens. */
    async crashPage(): Promise<Page> {
      const session = await shown.page.context().newCDPSession(shown.page)
      await Promise.all([shown.page.waitForEvent('crash'), session.send('Page.crash').catch(() => {})])
      shown = { ...shown, page: await shown.lookAgain() }
      return shown.page
    },
    /** Ends the program at once, without its question, and opens it again for the same user. */
    async restart(): Promise<Page> {
      await shown.close()
      shown = await openWindow(start)
      return shown.page
    },
    async stop(): Promise<void> {
      await shown.close()
      display.stop()
      await backend.stop()
      await rm(folder, { recursive: true, force: true })
    },
  }
}

/**
 * Returns a script that signs the page in. It does so only once, so that after a restart the page's own data counts.
 */
async function signIn(server: string, username: string): Promise<string> {
  const address = new URL(`login/site?${new URLSearchParams({ username, password: everybodysPassword })}`, server)
  const { data, msg }: { data: LoginResult | null; msg: string } = await (await fetch(address)).json()
  if (!data) throw new Error(`${username}: ${msg}`)
  const { token, site_id: siteId, userinfo: user, site_info: site } = data
  const login: PersistedAuth = { token, siteId, currentStoreId: 0, user, site }
  const saved = JSON.stringify({ signedIn: 'once', 'laundry.pos.auth': JSON.stringify(login) })
  return `if (!localStorage.signedIn) Object.assign(localStorage, ${saved})`
}
