import type { Session, WebContents } from 'electron'

type Covered = 'setPermissionCheckHandler' | 'setPermissionRequestHandler'
type CheckHandler = Parameters<Session['setPermissionCheckHandler']>[0]
type RequestHandler = Parameters<Session['setPermissionRequestHandler']>[0]

/** What Chromium calls it, and how Electron asks for it. */
const permissions = [
  ['camera', 'media', 'video'],
  ['microphone', 'media', 'audio'],
  ['clipboard-write', 'clipboard-sanitized-write'],
  ['clipboard-read', 'clipboard-read'],
  ['geolocation', 'geolocation'],
  ['notifications', 'notifications'],
] as const

/** Chromium can't wait for the host's answers, so the host is asked beforehand what it allows. */
export class ShellSession implements Pick<Session, Covered> {
  private check: CheckHandler = null
  private request: RequestHandler = null

  setPermissionCheckHandler(handler: CheckHandler): void {
    this.check = handler
  }

  setPermissionRequestHandler(handler: RequestHandler): void {
    this.request = handler
  }

  /** As Chromium takes them. */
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
