import type { DesktopApi } from '../../bridge/desktop-api'

declare global {
  interface Window {
    /** The computer around the page; missing in a plain browser. */
    desktop?: DesktopApi
  }
}
