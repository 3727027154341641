import { EventEmitter } from 'node:events'
import type { OnBeforeRequestListenerDetails, Session, WebContents, WebRequest } from 'electron'

type Covered = 'setPermissionCheckHandler' | 'setPermissionRequestHandler'
type RequestListener = Parameters<WebRequest['onBeforeRequest']>[0]
type CheckHandler = Parameters<Session['setPermissionCheckHandler']>[0]
type RequestHandler = Parameters<Session['setPermissionRequestHandler']>[0]

/** Each permission's name in Chromium, and the permission and kind of media that Electron asks the host about. */
const permissions = [
  ['camera', 'media', 'video'],
  ['microphone', 'media', 'audio'],
  ['clipboard-write', 'clipboard-sanitized-write'],
  ['clipboard-read', 'clipboard-read'],
  ['geolocation', 'geolocation'],
  ['notifications', 'notifications'],
] as const

/** Chromium can't wait for the host's answers, so the host is asked beforehand what it allows. */
export class ShellSession extends EventEmitter implements Pick<Session, Covered> {
  private check: CheckHandler = null
  private request: RequestHandler = null
  private beforeRequest: RequestListener = null

  /** The host is asked only about local files and about documents, also those in inner frames. */
  readonly webRequest = {
    onBeforeRequest: (listener: RequestListener) => void (this.beforeRequest = listener),
  }

  mayLoad(url: string): boolean {
    let allowed = true
    const answer = ({ cancel = false }) => void (allowed = !cancel)
    this.beforeRequest?.({ url } as OnBeforeRequestListenerDetails, answer)
    return allowed
  }

  setPermissionCheckHandler(handler: CheckHandler): void {
    this.check = handler
  }

  setPermissionRequestHandler(handler: RequestHandler): void {
    this.request = handler
  }

  /** The host's answers, in the form that Chromium takes. */
  permissionsOf(page: WebContents) {
    return permissions.map(([name, permission, mediaType]) => {
      const details = { isMainFrame: true, requestingUrl: '' }
      let granted = this.check?.(page, permission, '', { ...details, mediaType }) ?? true
      const answer = (allowed: boolean) => void (granted &&= allowed)
      this.request?.(page, permission, answer, { ...details, mediaTypes: mediaType && [mediaType] })
      return { permission: { name }, setting: granted ? 'granted' : 'denied' } as const
    })
  }
}
