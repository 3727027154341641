import { app, Menu } from 'electron'
import { registerDesktopIpc } from './ipc'
import { activateMainWindow, createMainWindow, mainWindow } from './main-window'

const appId = 'com.tavorin.laundry.pos'

// One host per user: a second start only brings the first one's window to the front.
if (app.requestSingleInstanceLock()) start()
else app.quit()

function start(): void {
  // Writes the page's local storage to disk within a second. Without this it takes up to half a minute on a busy till,
  // and a power cut could come first.
  app.commandLine.appendSwitch('enable-aggressive-domstorage-flushing')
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
  app.on('activate', () => {
    if (!mainWindow) createMainWindow()
  })
}
