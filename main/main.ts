import { app, Menu } from 'electron'
import { failureText } from './failureText'
import { registerDesktopIpc } from './ipc'
import { activateMainWindow, createMainWindow, mainWindow } from './main-window'
import { initializeCameraCache } from './photo-cache/host-photo-cache'

const appId = 'com.tavorin.laundry.pos'

// One host per user: a second start only brings the first one's window to the front.
if (app.requestSingleInstanceLock()) start()
else app.quit()

function start(): void {
  if (process.platform === 'win32') app.setAppUserModelId(appId)
  app.on('second-instance', activateMainWindow)
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  void app.whenReady().then(openProgram)
}

function openProgram(): void {
  Menu.setApplicationMenu(null)
  registerDesktopIpc()
  createMainWindow()
  // The window needn't wait for it: whatever its page asks of the photo cache comes after.
  initializeCameraCache().catch(error => console.error('Camera cache initialization failed:', failureText(error)))
  app.on('activate', () => {
    if (!mainWindow) createMainWindow()
  })
}
