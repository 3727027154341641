import { app, BrowserWindow, screen } from 'electron'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { saveDownloads } from './downloads'
import { offerEditMenu } from './edit-menu'
import { failureText } from './failure-text'
import { interfaceAddress, mayNavigate } from './interface-page'
import { limitPermissions } from './page-permissions'
import { initializeCameraCache } from './photo-cache/host-photo-cache'
import { mayLeavePhotos, mayLoseWork, mayReopenPage } from './questions'

export let mainWindow: BrowserWindow | null = null

/** Set once it is decided to leave: the next request to close the window is granted without a question. */
let allowWindowClose = false
let closePromptOpen = false

/**
 * Brings the window to the front. The window may have been closed while a print still keeps the program running:
 * starting the program again then opens a new one.
 */
export function activateMainWindow(): void {
  if (!mainWindow) return createMainWindow()
  if (mainWindow.isDestroyed()) return
  if (mainWindow.isMinimized()) mainWindow.restore()
  if (!mainWindow.isVisible()) mainWindow.show()
  mainWindow.focus()
}

export function createMainWindow(): void {
  const { width, height } = smallestSize()
  const window = new BrowserWindow({
    width,
    height,
    minWidth: width,
    minHeight: height,
    frame: false,
    show: false,
    backgroundColor: '#f3f5f8',
    icon: getAppIconPath(),
    webPreferences: {
      preload: join(__dirname, 'preload.cjs'),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      webSecurity: true,
      devTools: !app.isPackaged,
    },
  })
  mainWindow = window
  window.once('ready-to-show', () => window.show())
  window.on('close', event => {
    if (allowWindowClose) return
    event.preventDefault()
    void agreeToLeave().then(agreed => agreed && closeForGood(window))
  })
  window.once('closed', () => {
    mainWindow = null
    allowWindowClose = false
  })
  limitPermissions(window.webContents)
  offerEditMenu(window)
  saveDownloads(window)
  const home = interfaceAddress()
  lockPage(window, home)
  openPage(window, home)
  let diedAt = -Infinity
  window.webContents.on('render-process-gone', async () => {
    const diesAgain = Date.now() - diedAt < 60_000
    diedAt = Date.now()
    // Electron is still clearing the dead page away.
    await setImmediate()
    if (!diesAgain || (await mayReopenPage(window))) openPage(window, home)
    else quitProgram()
  })
}

/**
 * Before the page is loaded nobody works on any photo, so this is the moment to put the photo cache in order. The page
 * needn't wait: whatever it asks of the cache comes after that.
 */
function openPage(window: BrowserWindow, home: string): void {
  initializeCameraCache().catch(error => console.error('Camera cache initialization failed:', failureText(error)))
  window.loadURL(home).catch(error => console.error('Loading the interface failed:', failureText(error)))
}

/**
 * The size in which the window opens, which is also its smallest. It is never larger than the screen, whose edge would
 * hide buttons.
 */
function smallestSize() {
  const { width, height } = screen.getPrimaryDisplay().workAreaSize
  return { width: Math.min(1440, width), height: Math.min(900, height) }
}

function getAppIconPath(): string {
  return app.isPackaged ? join(process.resourcesPath, '256.ico') : join(app.getAppPath(), 'resources', '256.ico')
}

/** The window shows the interface and nothing else, and an installed build has no developer tools. */
function lockPage(window: BrowserWindow, home: string): void {
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
  window.webContents.on('will-navigate', event => {
    if (!mayNavigate(event.url, home)) event.preventDefault()
  })
  window.webContents.on('before-input-event', (event, { type, key, control, shift }) => {
    const opensTools = key === 'F12' || (control && shift && key.toLowerCase() === 'i')
    if (!opensTools) return
    if (app.isPackaged) event.preventDefault()
    else if (type === 'keyDown') window.webContents.toggleDevTools()
  })
}

function closeForGood(window: BrowserWindow): void {
  if (window.isDestroyed()) return
  allowWindowClose = true
  window.close()
}

/** Ends the program without a question. The caller has settled before that the user agrees. */
export function quitProgram(): void {
  allowWindowClose = true
  app.quit()
}

/** Whether the program may be left now. A request that comes while the user is being asked counts as a no. */
export async function agreeToLeave(): Promise<boolean> {
  const window = mainWindow
  if (!window) return true
  if (closePromptOpen) return false
  closePromptOpen = true
  try {
    return (await mayLoseWork(window)) && (await mayLeavePhotos(window))
  } catch {
    return false
  } finally {
    closePromptOpen = false
  }
}
