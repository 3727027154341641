import { EventEmitter } from 'node:events'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import type * as Electron from 'electron'
import { app, chromiumSwitches, forgetWindow, openWindows } from './app'
import { type Chromium, startChromium } from './chromium'
import { offerDownloads } from './downloads'
import { refusable, ShellWebContents } from './web-contents'

type Covered =
  | ('loadURL' | 'close' | 'destroy' | 'isDestroyed' | 'focus' | 'show' | 'isVisible')
  | ('minimize' | 'isMinimized' | 'restore' | 'maximize' | 'unmaximize' | 'isMaximized')

interface Bounds {
  left?: number
  top?: number
  width?: number
  height?: number
  windowState?: 'normal' | 'minimized'
}

/**
 * A window with a bridge script is the program's own and is shown, without a frame. Any other only makes a page to
 * print, and its browser never shows a window. Each has a Chromium of its own.
 */
export class BrowserWindow extends EventEmitter implements Pick<Electron.BrowserWindow, Covered> {
  static getAllWindows = () => [...openWindows].filter(window => window instanceof BrowserWindow)
  static fromWebContents = (contents: unknown) =>
    BrowserWindow.getAllWindows().find(window => window.webContents === contents) ?? null

  readonly webContents: ShellWebContents
  private readonly opened: Promise<Chromium>
  private destroyed = false
  private visible: boolean
  private minimized = false
  private maximized = false

  constructor(private readonly options: Electron.BrowserWindowConstructorOptions = {}) {
    super()
    openWindows.add(this)
    this.visible = options.show !== false
    // Opens a moment later, so that the host can add its listeners first: they have a say in how the window opens.
    this.opened = setImmediate().then(() => (options.webPreferences?.preload ? this.openWindow() : this.openHidden()))
    this.webContents = new ShellWebContents(this.opened, () => this.destroyed)
    void this.untilGone()
  }

  private async openWindow(): Promise<Chromium> {
    const { width = 800, height = 600, backgroundColor = '#fff', webPreferences } = this.options
    const blank = `data:text/html,<body bgcolor="${backgroundColor}">`
    const profile = join(app.getPath('userData'), 'chromium')
    await preferNoQuestions(profile)
    const chromium = await startChromium([
      `--app=${encodeURI(blank).replaceAll('#', '%23')}`,
      `--user-data-dir=${profile}`,
      ...[`--window-size=${width},${height}`, '--window-position=0,0'],
      // Otherwise Chromium loads no modules from files, and the interface consists of them.
      '--allow-file-access-from-files',
      ...chromiumSwitches,
    ])
    chromium.page.on('Page.domContentEventFired', () => this.emit('ready-to-show'))
    this.guardClose(chromium)
    this.webContents.on('resized', size => this.keepMinimumSize(size))
    await Promise.all([this.webContents.connect(chromium, webPreferences?.preload), offerDownloads(this, chromium)])
    return chromium
  }

  private async openHidden(): Promise<Chromium> {
    const profile = await mkdtemp(join(tmpdir(), 'hidden-window-'))
    const chromium = await startChromium(['--headless', `--user-data-dir=${profile}`, 'about:blank'])
    void chromium.ended.then(() => rm(profile, { recursive: true, force: true }))
    await this.webContents.connect(chromium)
    return chromium
  }

  /**
   * If the window is closed through the system, Chromium asks the page, which always objects. Then the host decides.
   */
  private guardClose({ page }: Chromium): void {
    // Chromium also asks before the page goes to another address. Such a question follows the start of a navigation,
    // but a busy page may take some seconds.
    let navigatingUntil = 0
    const navigates = () => void (navigatingUntil = Date.now() + 10_000)
    page.on('Page.frameRequestedNavigation', navigates)
    page.on('Page.frameStartedNavigating', navigates)
    page.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id === page.targetId) navigatingUntil = 0
    })
    page.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type !== 'beforeunload') return
      const accept = Date.now() < navigatingUntil || this.mayClose()
      page.send('Page.handleJavaScriptDialog', { accept }).catch(() => {})
    })
    // Chromium doesn't ask a page that nobody has touched, so this counts as a touch.
    page.on('Page.domContentEventFired', () => {
      page.send('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {})
    })
  }

  private mayClose(): boolean {
    const event = refusable({})
    this.emit('close', event)
    return !event.defaultPrevented
  }

  private async untilGone(): Promise<void> {
    try {
      const chromium = await this.opened
      await chromium.ended
    } catch (error) {
      console.error(error)
      process.exitCode = 1
    }
    this.destroyed = true
    this.emit('closed')
    forgetWindow(this)
  }

  loadURL = (address: string) => this.webContents.load(address)

  close(): void {
    if (!this.destroyed && this.mayClose()) this.destroy()
  }

  destroy(): void {
    this.destroyed = true
    this.opened.then(chromium => chromium.close()).catch(() => {})
  }

  isDestroyed = () => this.destroyed
  isVisible = () => this.visible
  isMinimized = () => this.minimized
  isMaximized = () => this.maximized

  show(): void {
    this.visible = true
  }

  focus(): void {
    void this.opened.then(({ page }) => page.send('Page.bringToFront'))
  }

  minimize(): void {
    this.minimized = true
    this.place({ windowState: 'minimized' })
  }

  restore(): void {
    this.minimized = false
    this.place({ windowState: 'normal' })
  }

  /** Sets the window's size, which also works on a display without a window manager. */
  maximize(): void {
    this.maximized = true
    const screenBounds = async () => ({ left: 0, top: 0, width: screen.availWidth, height: screen.availHeight })
    void this.webContents.run(screenBounds, null).then(bounds => this.place(bounds))
  }

  unmaximize(): void {
    this.maximized = false
    const { width, height } = this.options
    this.place({ left: 0, top: 0, width, height })
  }

  private keepMinimumSize({ width, height }: { width: number; height: number }): void {
    const { minWidth = 0, minHeight = 0 } = this.options
    if (this.minimized || (width >= minWidth && height >= minHeight)) return
    this.place({ width: Math.max(width, minWidth), height: Math.max(height, minHeight) })
  }

  private place(bounds: Bounds): void {
    const placed = this.opened.then(async ({ browser, page }) => {
      const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId: page.targetId })
      await browser.send('Browser.setWindowBounds', { windowId, bounds })
    })
    placed.catch(() => {})
  }
}

/** Switches off a browser's offers to translate the page, to keep passwords and to fill in forms. */
async function preferNoQuestions(profile: string): Promise<void> {
  const preferences = {
    translate: { enabled: false },
    credentials_enable_service: false,
    autofill: { profile_enabled: false, credit_card_enabled: false },
  }
  await mkdir(join(profile, 'Default'), { recursive: true })
  await writeFile(join(profile, 'Default/Preferences'), JSON.stringify(preferences), { flag: 'wx' }).catch(() => {})
}
