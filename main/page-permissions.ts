import type { WebContents } from 'electron'
import { mayLoad } from './interface-page'

/**
 * The page may use the camera and write to the clipboard, which it needs for photos and for copying texts. Every other
 * permission is refused, and inner frames and other pages get none at all.
 */
export function limitPermissions(page: WebContents): void {
  const isOwn = (asker: WebContents | null, { isMainFrame }: { isMainFrame: boolean }) => asker === page && isMainFrame
  const isNeeded = (permission: string, media: readonly string[] = []) =>
    permission === 'clipboard-sanitized-write' || (permission === 'media' && media.join() === 'video')

  page.session.webRequest.onBeforeRequest(({ url }, answer) => answer({ cancel: !mayLoad(url) }))
  page.session.setPermissionCheckHandler(
    (asker, permission, _origin, details) =>
      isOwn(asker, details) && isNeeded(permission, [details.mediaType ?? 'unknown']),
  )
  page.session.setPermissionRequestHandler((asker, permission, answer, details) =>
    answer(isOwn(asker, details) && isNeeded(permission, 'mediaTypes' in details ? details.mediaTypes : [])),
  )
}
