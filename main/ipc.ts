import { app, BrowserWindow, clipboard, ipcMain, shell, type IpcMainInvokeEvent, type WebContents } from 'electron'
import { operationChannels, type BridgeReply, type DesktopApi, type RuntimeInfo } from '../bridge/desktop-api'
import { failureText } from './failure-text'
import { mainWindow } from './main-window'
import {
  cleanupCameraPhoto,
  getCameraCacheInfo,
  listCameraPhotoTasks,
  openCameraCache,
  readCameraPhoto,
  saveCameraPhoto,
  transitionCameraPhotoTask,
} from './photo-cache/host-photo-cache'
import { executePrint, testPrinter } from './printing/print-jobs'
import { listSystemPrinters, readPrintConfig, savePrintConfig } from './printing/printer-config'
import { clearRememberedLogin, readRememberedLogin, saveRememberedLogin } from './remembered-login'
import { saveKnowledgeAttachment } from './save-attachment'
import { downloadPosUpdate, getUpdateContext, installDownloadedUpdate } from './updates/updates'

type Operation = Exclude<keyof DesktopApi, 'onUpdateProgress'>
type Answer<Name extends Operation> = Awaited<ReturnType<DesktopApi[Name]>>
type Access = (event: IpcMainInvokeEvent) => boolean

const anyPage: Access = () => true

/** Only the main window's own page, and none of its inner frames. */
const mainFrameOnly: Access = ({ sender, senderFrame }) =>
  sender === mainWindow?.webContents && senderFrame === sender.mainFrame

/** Registers an operation for the page. Its arguments may be anything, so each operation checks them itself. */
function handle<Name extends Operation>(
  name: Name,
  access: Access,
  answer: (page: WebContents, ...args: unknown[]) => Answer<Name> | Promise<Answer<Name>>,
): void {
  ipcMain.handle(operationChannels[name], async (event, ...args: unknown[]): Promise<BridgeReply> => {
    try {
      if (!access(event)) throw new Error('无效的桌面端请求')
      return { result: await answer(event.sender, ...args) }
    } catch (error) {
      return { failure: failureText(error) }
    }
  })
}

export function registerDesktopIpc(): void {
  handle('getRuntimeInfo', anyPage, getRuntimeInfo)
  handle('minimizeWindow', anyPage, page => BrowserWindow.fromWebContents(page)?.minimize())
  handle('toggleMaximizeWindow', anyPage, page => toggleMaximize(BrowserWindow.fromWebContents(page)))
  handle('closeWindow', anyPage, page => BrowserWindow.fromWebContents(page)?.close())
  handle('openExternal', anyPage, (_page, address) => openExternal(address))
  handle('writeClipboardText', anyPage, (_page, text) => writeClipboardText(text))
  handle('saveKnowledgeAttachment', mainFrameOnly, (page, fileName, content) =>
    saveKnowledgeAttachment(BrowserWindow.fromWebContents(page), fileName, content),
  )

  handle('readRememberedLogin', mainFrameOnly, (_page, server) => readRememberedLogin(server))
  handle('saveRememberedLogin', mainFrameOnly, (_page, server, login) => saveRememberedLogin(server, login))
  handle('clearRememberedLogin', mainFrameOnly, clearRememberedLogin)

  handle('listPrinters', mainFrameOnly, listSystemPrinters)
  handle('readPrintConfig', mainFrameOnly, (_page, scope) => readPrintConfig(scope))
  handle('savePrintConfig', mainFrameOnly, (_page, scope, config) => savePrintConfig(scope, config))
  handle('testPrinter', mainFrameOnly, (_page, scope, role) => testPrinter(scope, role))
  handle('executePrint', mainFrameOnly, (_page, scope, job) => executePrint(scope, job))

  handle('getUpdateContext', mainFrameOnly, getUpdateContext)
  handle('downloadUpdate', mainFrameOnly, (page, release) =>
    downloadPosUpdate(release, progress => {
      if (!page.isDestroyed()) page.send(operationChannels.onUpdateProgress, progress)
    }),
  )
  handle('installDownloadedUpdate', mainFrameOnly, installDownloadedUpdate)

  handle('getCameraCacheInfo', mainFrameOnly, getCameraCacheInfo)
  handle('openCameraCache', mainFrameOnly, openCameraCache)
  handle('saveCameraPhoto', mainFrameOnly, (_page, request, content) => saveCameraPhoto(request, content))
  handle('readCameraPhoto', mainFrameOnly, (_page, scope, photoId) => readCameraPhoto(scope, photoId))
  handle('listCameraPhotoTasks', mainFrameOnly, (_page, scope) => listCameraPhotoTasks(scope))
  handle('transitionCameraPhotoTask', mainFrameOnly, (_page, scope, photoId, transition) =>
    transitionCameraPhotoTask(scope, photoId, transition),
  )
  handle('cleanupCameraPhoto', mainFrameOnly, (_page, scope, photoId) => cleanupCameraPhoto(scope, photoId))
}

const getRuntimeInfo = (): RuntimeInfo => ({
  appVersion: app.getVersion(),
  shellVersion: process.versions.electron ?? '',
  platform: process.platform,
  isPackaged: app.isPackaged,
})

/** Returns whether the window is maximised afterwards. */
function toggleMaximize(window: BrowserWindow | null): boolean {
  if (!window) return false
  const maximize = !window.isMaximized()
  if (maximize) window.maximize()
  else window.unmaximize()
  return maximize
}

async function openExternal(address: unknown): Promise<void> {
  if (typeof address !== 'string') throw new Error('无效的外部地址')
  const url = new URL(address)
  if (url.protocol !== 'https:') throw new Error('仅允许打开 HTTPS 地址')
  await shell.openExternal(url.href)
}

async function writeClipboardText(text: unknown): Promise<void> {
  if (typeof text !== 'string' || text.length > 2048) throw new Error('无效的复制内容')
  await clipboard.writeText(text)
}
