import type { DesktopApi } from '../../bridge/desktop-api'

declare global {
  interface Window {
    /** The bridge to the computer; missing in a plain browser. */
    desktop?: DesktopApi
  }
}
