import type { Chromium, Session } from './chromium'
import { type HostMessage, type PageMessage, pageScope, type PageScopeOptions } from './page-scope'

const binding = 'desktopShell'

interface Options extends Omit<PageScopeOptions, 'binding'> {
  /** The bridge script's text. */
  preload: string
  answer(request: NonNullable<PageMessage['request']>, frameId: string): Promise<unknown>
  resized(size: NonNullable<PageMessage['resized']>): void
}

/**
 * Puts the bridge script into every frame of whatever the page loads from now on, and carries its messages. Returns the
 * way to notify the page itself.
 */
export async function bridgePage(chromium: Chromium, options: Options) {
  const { preload, answer, resized, ...keys } = options
  const source = `(${pageScope})(${JSON.stringify({ binding, ...keys })}, (require, module, exports) => {${preload}\n})`
  let pageContext = 0
  await bridgeFrames(chromium.page)
  return (notice: HostMessage['notice']) => void tell(chromium.page, pageContext, { notice })

  /** Frames of foreign origin have a session of their own. */
  async function bridgeFrames(session: Session): Promise<void> {
    const frameIds = new Map<number, string>()
    session.on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId, isDefault } = context.auxData as unknown as { frameId: string; isDefault: boolean }
      frameIds.set(context.id, frameId)
      if (isDefault && frameId === chromium.page.targetId) pageContext = context.id
    })
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name !== binding) return
      const message: PageMessage = JSON.parse(payload, textToBytes)
      if (message.resized) resized(message.resized)
      const { request } = message
      if (!request) return
      const reply = answer(request, frameIds.get(executionContextId) ?? '')
      void reply.then(
        result => tell(session, executionContextId, { answer: { id: request.id, result } }),
        error => tell(session, executionContextId, { answer: { id: request.id, error: String(error) } }),
      )
    })
    session.on('Target.attachedToTarget', ({ sessionId }) => void bridgeFrames(chromium.session(sessionId)))
    await Promise.all([
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: binding }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source }),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'iframe' }],
      }),
      session.send('Runtime.runIfWaitingForDebugger'),
    ])
  }
}

/** Sends a message to a page. If the page has gone meanwhile, nothing happens. */
async function tell(session: Session, executionContextId: number, message: HostMessage): Promise<void> {
  const functionDeclaration = `function (text) { globalThis[Symbol.for('${binding}')]?.(text) }`
  const value = JSON.stringify(message, bytesToText)
  await session
    .send('Runtime.callFunctionOn', { functionDeclaration, executionContextId, arguments: [{ value }] })
    .catch(() => {})
}

function bytesToText(this: Record<string, unknown>, key: string, value: unknown): unknown {
  const raw = this[key]
  return raw instanceof Uint8Array ? { $bytes: Buffer.from(raw).toString('base64') } : value
}

const textToBytes = (_key: string, value: { $bytes?: unknown } | null) =>
  typeof value?.$bytes === 'string' ? new Uint8Array(Buffer.from(value.$bytes, 'base64')) : value
