import type { ContextBridge, IpcRenderer } from 'electron'

/** How a page and the host talk: JSON, in which bytes travel as base64. */
export interface PageMessage {
  request?: { id: number; channel: string; args: unknown[] }
  resized?: { width: number; height: number }
}

export interface HostMessage {
  answer?: { id: number; result?: unknown; error?: string }
  notice?: { channel: string; args: unknown[] }
}

export interface PageScopeOptions {
  /** The global through which the page's texts reach the host. */
  binding: string
  /** The keys that open the browser's developer tools. */
  developerKeys: string[]
  /** The developer keys that the host hides from both the page and the browser. */
  swallowedKeys: string[]
}

type Preload = (require: (name: string) => unknown, module: object, exports: object) => void
type Listener = (event: object, ...args: unknown[]) => void

/**
 * Runs in every frame of a window before the page's own scripts and gives the bridge script what it asks of Electron. In
 * Electron itself inner frames get no bridge. Here they do, and the host must refuse them by itself. The function is sent
 * to the page as text, so it may use nothing from outside itself.
 */
export function pageScope({ binding, developerKeys, swallowedKeys }: PageScopeOptions, preload: Preload): void {
  const scope = globalThis as unknown as Record<string | symbol, unknown>
  const post = scope[binding] as (text: string) => void
  delete scope[binding]

  const waiting = new Map<number, (answer: NonNullable<HostMessage['answer']>) => void>()
  const listeners = new Map<string, Set<Listener>>()
  let lastId = 0

  const send = (message: PageMessage) => post(JSON.stringify(message, bytesToText))

  function bytesToText(this: Record<string, unknown>, key: string): unknown {
    const value = this[key]
    const bytes = value instanceof ArrayBuffer ? new Uint8Array(value) : value
    if (!ArrayBuffer.isView(bytes)) return value
    const view = new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength) as Uint8Array & { toBase64(): string }
    return { $bytes: view.toBase64() }
  }

  function textToBytes(_key: string, value: { $bytes?: string } | null): unknown {
    const { fromBase64 } = Uint8Array as unknown as { fromBase64(text: string): Uint8Array }
    return typeof value?.$bytes === 'string' ? fromBase64.call(Uint8Array, value.$bytes) : value
  }

  Object.defineProperty(scope, Symbol.for(binding), {
    value: (text: string) => {
      const { answer, notice } = JSON.parse(text, textToBytes) as HostMessage
      if (answer) waiting.get(answer.id)?.(answer)
      if (notice) for (const listener of listeners.get(notice.channel) ?? []) listener({}, ...notice.args)
    },
  })

  const ipcRenderer = {
    invoke: (channel: string, ...args: unknown[]) =>
      new Promise((resolve, reject) => {
        const id = ++lastId
        waiting.set(id, ({ result, error }) => {
          waiting.delete(id)
          if (error === undefined) resolve(result)
          else reject(new Error(`Error invoking remote method '${channel}': ${error}`))
        })
        // The same copy that Electron makes: what can't be copied, such as a reactive record, fails here.
        send({ request: { id, channel, args: structuredClone(args) } })
      }),
    on(channel: string, listener: Listener) {
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener))
      return ipcRenderer
    },
    off(channel: string, listener: Listener) {
      listeners.get(channel)?.delete(listener)
      return ipcRenderer
    },
  } as Pick<IpcRenderer, 'invoke' | 'on' | 'off'>

  const contextBridge = {
    exposeInMainWorld: (name, api) =>
      Object.defineProperty(scope, name, { value: Object.freeze({ ...api }), enumerable: true }),
  } satisfies Pick<ContextBridge, 'exposeInMainWorld'>

  const module = { exports: {} }
  preload(() => ({ contextBridge, ipcRenderer }), module, module.exports)

  // Scripts in the page may send keys without a name.
  const nameOf = ({ ctrlKey, shiftKey, key = '' }: KeyboardEvent) =>
    `${ctrlKey ? 'Ctrl+' : ''}${shiftKey ? 'Shift+' : ''}${key.toUpperCase()}`
  const swallow = (event: KeyboardEvent) => {
    if (!swallowedKeys.includes(nameOf(event))) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  addEventListener('keydown', swallow, true)
  // Of a browser's own shortcuts only those that edit a text or open the developer tools belong in a program's window.
  addEventListener('keydown', event => {
    if (/^(Ctrl\+(Shift\+)?[^ACVXYZ]|F\d+)$/.test(nameOf(event)) && !developerKeys.includes(nameOf(event)))
      event.preventDefault()
  })

  if (window !== window.top) return

  // Where the window can be moved, the system takes every press, even on what lies above that place, and the page gets
  // none of them.
  let isTaken = false
  const takePress = (event: MouseEvent) => {
    if (event.type === 'pointerdown') isTaken = movesWindow(event)
    const isKeys = event.type === 'click' && event.detail === 0
    if (!isTaken || isKeys || !event.isTrusted) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'] as const)
    addEventListener(type, takePress, true)

  // Electron shows no context menu by itself. The text editor's frame keeps the browser's menu, in place of the host's.
  addEventListener('contextmenu', event => event.preventDefault())
  addEventListener('resize', () => send({ resized: { width: outerWidth, height: outerHeight } }))
  // Makes the browser ask before it closes the window; the question goes to the host.
  addEventListener('beforeunload', event => event.preventDefault())

  /**
   * Whether the window can be moved by this place. The last element there decides, in the order of the page, and not
   * the one that lies on top.
   */
  function movesWindow({ clientX: x, clientY: y }: MouseEvent): boolean {
    let region = 'none'
    for (const part of document.querySelectorAll('*')) {
      const { left, right, top, bottom } = part.getBoundingClientRect()
      if (x < left || x >= right || y < top || y >= bottom) continue
      const style = getComputedStyle(part)
      const own = style.getPropertyValue('app-region')
      if (own !== 'none' && style.display !== 'inline' && style.visibility === 'visible') region = own
    }
    return region === 'drag'
  }
}
