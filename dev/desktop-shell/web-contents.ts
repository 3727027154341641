import { EventEmitter } from 'node:events'
import { readFile } from 'node:fs/promises'
import type { Input, IpcMainInvokeEvent, WebContents, WebFrameMain } from 'electron'
import type { Chromium } from './chromium'
import { callHandler } from './ipc-main'
import { bridgePage } from './page-bridge'
import { listPrinters, printPage } from './printing'
import { ShellSession } from './session'

type WindowOpenHandler = Parameters<WebContents['setWindowOpenHandler']>[0]
type Covered =
  | ('isDestroyed' | 'send' | 'setWindowOpenHandler' | 'getPrintersAsync' | 'print' | 'executeJavaScript')
  | 'toggleDevTools'

/** The keys that open a browser's developer tools. */
const developerKeys = { F12: { key: 'F12' }, 'Ctrl+Shift+I': { key: 'I', control: true, shift: true } }

/** An event that the host may refuse. */
export function refusable<Details extends object>(details: Details) {
  const event = { ...details, defaultPrevented: false, preventDefault: () => void (event.defaultPrevented = true) }
  return event
}

/** The page in a window. What the host asks of it waits until the window has opened. */
export class ShellWebContents extends EventEmitter implements Pick<WebContents, Covered> {
  // The host only compares frames and never looks into them, so an empty object for each is enough.
  readonly mainFrame = {} as WebFrameMain
  readonly getPrintersAsync = listPrinters
  readonly session = new ShellSession()
  private readonly frames = new Map<string, WebFrameMain>()
  private windowOpenHandler: WindowOpenHandler = () => ({ action: 'allow' })
  /** The address that the host itself has asked for, which `will-navigate` isn't meant for. */
  private wanted = ''
  private notify: Awaited<ReturnType<typeof bridgePage>> = () => {}

  constructor(
    private readonly opened: Promise<Chromium>,
    readonly isDestroyed: () => boolean,
  ) {
    super()
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.windowOpenHandler = handler
  }

  /** Nothing to do: the browser's own keys open them. */
  toggleDevTools(): void {}

  send(channel: string, ...args: unknown[]): void {
    void this.opened.then(() => this.notify({ channel, args }))
  }

  print: WebContents['print'] = (options = {}, done = () => {}) => {
    const printed = this.opened.then(({ page }) => printPage(page, options))
    printed.then(
      () => done(true, ''),
      error => done(false, error.message),
    )
  }

  async load(address: string): Promise<void> {
    const { page } = await this.opened
    this.wanted = address
    const loaded = new Promise(resolve => page.on('Page.loadEventFired', resolve))
    const { errorText } = await page.send('Page.navigate', { url: address })
    if (errorText) throw new Error(`${errorText} loading '${address}'`)
    await loaded
  }

  /** Calls a function inside the page, as if the user had touched it. */
  run = <Argument, Result>(work: (argument: Argument) => Promise<Result>, argument: Argument): Promise<Result> =>
    this.executeJavaScript(`(${work})(${JSON.stringify(argument)})`, true)

  async executeJavaScript(expression: string, userGesture = false) {
    const { page } = await this.opened
    const how = { awaitPromise: true, returnByValue: true, userGesture }
    const { result, exceptionDetails } = await page.send('Runtime.evaluate', { expression, ...how })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result.value
  }

  /** Connects the browser's page with the host. */
  async connect(chromium: Chromium, preload?: string): Promise<void> {
    this.frames.set(chromium.page.targetId, this.mainFrame)
    if (!preload) return void (await chromium.page.send('Page.enable'))
    this.refuseWindows(chromium)
    chromium.page.on('Inspector.targetCrashed', () => this.emit('render-process-gone', {}, { reason: 'crashed' }))
    ;[this.notify] = await Promise.all([
      bridgePage(chromium, {
        preload: await readFile(preload, 'utf8'),
        developerKeys: Object.keys(developerKeys),
        swallowedKeys: this.swallowedKeys(),
        answer: ({ channel, args }, frameId) => {
          const senderFrame = this.frames.get(frameId) ?? ({} as WebFrameMain)
          this.frames.set(frameId, senderFrame)
          return callHandler(channel, { sender: this as unknown, senderFrame } as IpcMainInvokeEvent, args)
        },
        resized: size => this.emit('resized', size),
      }),
      this.lockNavigation(chromium),
      ...this.session
        .permissionsOf(this as unknown as WebContents)
        .map(setting => chromium.browser.send('Browser.setPermission', setting)),
    ])
  }

  /** The page can't wait for the host's answer to a key, so the host is asked beforehand. */
  private swallowedKeys(): string[] {
    const pressed = Object.entries(developerKeys).filter(([, input]) => {
      const event = refusable({})
      this.emit('before-input-event', event, { type: 'keyDown', control: false, shift: false, ...input } as Input)
      return event.defaultPrevented
    })
    return pressed.map(([name]) => name)
  }

  /**
   * Closes new windows that the host refuses, since Chromium tells of a window only once it is open. With a debugger
   * attached, as in the flows, the new window waits to be released, and the page waits with it. Closed without that, it
   * would hold up the page for good.
   */
  private refuseWindows({ browser, page, session }: Chromium): void {
    browser.on('Target.targetCreated', ({ targetInfo: { targetId, openerId, url } }) => {
      if (openerId !== page.targetId) return
      const { action } = this.windowOpenHandler({ url } as Parameters<WindowOpenHandler>[0])
      if (action !== 'deny') return
      browser
        .send('Target.attachToTarget', { targetId, flatten: true })
        .then(({ sessionId }) => session(sessionId).send('Runtime.runIfWaitingForDebugger'))
        .then(() => browser.send('Target.closeTarget', { targetId }))
        .catch(() => {})
    })
  }

  private async lockNavigation({ page }: Chromium): Promise<void> {
    page.on('Fetch.requestPaused', ({ requestId, request, frameId, resourceType }) => {
      const event = refusable({ url: request.url })
      const navigates = resourceType === 'Document' && frameId === page.targetId && request.url !== this.wanted
      if (navigates) this.emit('will-navigate', event)
      const settled =
        event.defaultPrevented || !this.session.mayLoad(request.url)
          ? page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
          : page.send('Fetch.continueRequest', { requestId })
      settled.catch(() => {})
    })
    await page.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }, { urlPattern: 'file:*' }] })
  }
}
