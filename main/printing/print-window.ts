import { BrowserWindow } from 'electron'
import type { PrinterRoleConfig, PrintResult } from '../../bridge/desktop-api'
import { unansweredPrint } from '../../bridge/unanswered-print'

/** How long to wait for the end of a print. Some drivers never report it, and the next jobs must not wait for ever. */
const patience = 120_000

/** Prints a page without a dialog, from a hidden window that is closed after the print. */
export async function printPage(page: string, settings: PrinterRoleConfig): Promise<PrintResult> {
  const { deviceName, copies } = settings
  if (!deviceName) throw new Error('尚未选择打印机')
  const window = new BrowserWindow({
    show: false,
    webPreferences: { contextIsolation: true, nodeIntegration: false, sandbox: true, webSecurity: true },
  })
  let timer: NodeJS.Timeout | undefined
  const givenUp = new Promise<string>(resolve => {
    timer = setTimeout(resolve, patience, unansweredPrint)
  })
  try {
    const failure = await Promise.race([loadAndPrint(window, page, settings), givenUp])
    return failure === null
      ? { success: true, deviceName, copies }
      : { success: false, deviceName, copies, error: failure }
  } finally {
    clearTimeout(timer)
    window.destroy()
  }
}

/** Resolves with the reason if the print failed, else with null. */
async function loadAndPrint(window: BrowserWindow, page: string, settings: PrinterRoleConfig): Promise<string | null> {
  // A name that was cut to a certain length may end with half a character, which `encodeURIComponent` refuses.
  await window.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(page.toWellFormed())}`)
  const { deviceName, copies, paperWidthMm, paperHeightMm } = settings
  return new Promise(resolve => {
    window.webContents.print(
      {
        silent: true,
        printBackground: true,
        deviceName,
        copies,
        margins: { marginType: 'none' },
        pageSize: { width: Math.round(paperWidthMm * 1000), height: Math.round(paperHeightMm * 1000) },
      },
      (success, reason) => resolve(success ? null : reason || '打印机未完成任务'),
    )
  })
}
