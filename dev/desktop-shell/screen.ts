import { execFileSync } from 'node:child_process'
import type { Display, Screen } from 'electron'

/**
 * The size of the display, since nothing tells of panels and taskbars here. One pixel stays free: Chromium shrinks a
 * window that fills everything.
 */
function workAreaSize() {
  const [width = 0, height = 0] = execFileSync('xdotool', ['getdisplaygeometry'], { encoding: 'utf8' }).split(' ')
  return { width: Number(width) - 1, height: Number(height) - 1 }
}

export const screen = {
  getPrimaryDisplay: () => ({ workAreaSize: workAreaSize() }) as Display,
} satisfies Pick<Screen, 'getPrimaryDisplay'>
