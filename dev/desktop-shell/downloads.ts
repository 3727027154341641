import { EventEmitter } from 'node:events'
import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { DownloadItem, SaveDialogOptions } from 'electron'
import { app } from './app'
import type { BrowserWindow } from './browser-window'
import type { Chromium } from './chromium'
import { dialog } from './dialog'

type Covered = 'getFilename' | 'getSavePath' | 'setSaveDialogOptions'

/** A file that the page lets the user save. */
class Download extends EventEmitter implements Pick<DownloadItem, Covered> {
  private options: SaveDialogOptions = {}
  private path = ''

  constructor(private readonly name: string) {
    super()
  }

  getFilename = () => this.name
  getSavePath = () => this.path
  setSaveDialogOptions = (options: SaveDialogOptions) => void (this.options = options)

  /** Asks where the file goes, as Electron does, and tells how it went. */
  async save(window: BrowserWindow, content: string): Promise<void> {
    const defaultPath = join(app.getPath('downloads'), this.name)
    const { canceled, filePath } = await dialog.showSaveDialog(window as never, { defaultPath, ...this.options })
    if (canceled) return void this.emit('done', {}, 'cancelled')
    this.path = filePath
    const write = copyFile(content, filePath).then(
      () => 'completed',
      () => 'interrupted',
    )
    this.emit('done', {}, await write)
  }
}

/**
 * Offers what the page downloads to the host. Chromium first puts it into a folder, which is the one named here unless
 * another program has attached to it.
 */
export async function offerDownloads(window: BrowserWindow, { browser }: Chromium): Promise<void> {
  const downloads = new Map<string, Download>()
  browser.on('Browser.downloadWillBegin', ({ guid, suggestedFilename }) => {
    const download = new Download(suggestedFilename)
    downloads.set(guid, download)
    window.webContents.session.emit('will-download', {}, download)
  })
  browser.on('Browser.downloadProgress', ({ guid, state, filePath }) => {
    if (state === 'completed' && filePath) void downloads.get(guid)?.save(window, filePath)
  })
  const downloadPath = join(app.getPath('userData'), 'chromium/downloads')
  await browser.send('Browser.setDownloadBehavior', { behavior: 'allowAndName', downloadPath, eventsEnabled: true })
}
