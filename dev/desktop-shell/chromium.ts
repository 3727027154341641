import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { CDPSession } from 'playwright-core'
import { findChromium } from './find-chromium.mjs'

/** The browser itself, or one page of it, in Chromium's own protocol. */
export type Session = Pick<CDPSession, 'send' | 'on'>

interface Message {
  id?: number
  sessionId?: string
  method: string
  params: unknown
  result?: unknown
  error?: { message: string }
}

// Switches off what connects to the internet by itself or asks questions: a shop's network may be closed.
const quiet = [
  ...['--disable-background-networking', '--disable-component-update', '--disable-default-apps', '--disable-sync'],
  ...['--disable-domain-reliability', '--disable-client-side-phishing-detection', '--disable-breakpad'],
  ...['--metrics-recording-only', '--no-first-run', '--no-default-browser-check', '--no-pings'],
  ...['--disable-extensions', '--disable-search-engine-choice-screen', '--disable-infobars', '--password-store=basic'],
  '--disable-features=OptimizationHints,MediaRouter,AutofillServerCommunication,CertificateTransparencyComponentUpdater',
  '--accept-lang=zh-CN,zh',
  // A desktop program's page works on at full speed behind other windows, though not when it is minimised.
  '--disable-backgrounding-occluded-windows',
  // Its sandbox fails for root, in most containers and, since 23.10, on Ubuntu.
  '--no-sandbox',
  // Without this a bar in the window would warn of the missing sandbox.
  '--test-type',
]

/** Starts a Chromium of its own and waits for its page. It ends with `close`, or by itself when this process is gone. */
export async function startChromium(args: string[]) {
  const path = findChromium()
  if (!path) throw new Error('No Chromium found: install it or Google Chrome, or name one in CHROMIUM_PATH.')
  const chromium = spawn(path, [...quiet, '--remote-debugging-pipe', ...args], {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
  })
  const [commands, messages] = [chromium.stdio[3] as Writable, chromium.stdio[4] as Readable]
  const pending = new Map<number, (answer: Pick<Message, 'result' | 'error'>) => void>()
  const sessions = new Map<string, EventEmitter>()
  let lastId = 0
  let complaints = ''
  let running = true

  const ended = new Promise<void>(resolve => {
    const end = (error?: Error) => {
      running = false
      for (const settle of pending.values()) settle({ error: { message: error?.message ?? complaints } })
      resolve()
    }
    chromium.once('error', end)
    chromium.once('exit', () => end())
  })
  chromium.stderr?.on('data', chunk => (complaints = (complaints + chunk).slice(-1000)))
  commands.on('error', () => {})
  readMessages(messages, message => {
    if (message.id) pending.get(message.id)?.(message)
    else sessions.get(message.sessionId ?? '')?.emit(message.method, message.params)
  })

  function session(sessionId = ''): Session {
    const events = new EventEmitter()
    sessions.set(sessionId, events)
    const send = (method: string, params: object = {}) =>
      new Promise((resolve, reject) => {
        if (!running) return reject(new Error('Chromium has ended.'))
        const id = ++lastId
        pending.set(id, ({ result, error }) => {
          pending.delete(id)
          if (error) reject(new Error(`${method}: ${error.message}`))
          else resolve(result)
        })
        commands.write(`${JSON.stringify({ id, method, params, ...(sessionId && { sessionId }) })}\0`)
      })
    return { send: send as CDPSession['send'], on: events.on.bind(events) as unknown as CDPSession['on'] }
  }

  const browser = session()
  const targetId = await new Promise<string>((resolve, reject) => {
    browser.on('Target.targetCreated', ({ targetInfo }) => targetInfo.type === 'page' && resolve(targetInfo.targetId))
    browser.send('Target.setDiscoverTargets', { discover: true }).catch(reject)
  })
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })

  async function close(): Promise<void> {
    await browser.send('Browser.close').catch(() => {})
    await ended
  }

  return { browser, page: { ...session(sessionId), targetId }, session, close, ended }
}
export type Chromium = Awaited<ReturnType<typeof startChromium>>

/** One JSON text after another, each ended by a zero byte. Photos make them long, so nothing is scanned twice. */
function readMessages(stream: Readable, receive: (message: Message) => void): void {
  let parts: Buffer[] = []
  stream.on('data', (chunk: Buffer) => {
    let start = 0
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      receive(JSON.parse(Buffer.concat([...parts, chunk.subarray(start, end)]).toString()))
      parts = []
      start = end + 1
    }
    if (start < chunk.length) parts.push(chunk.subarray(start))
  })
}
