import { dialog, type BrowserWindow, type FileFilter } from 'electron'

/** Tells the user when a download, such as an export, fails. Electron only asks where to save it. */
export function saveDownloads(window: BrowserWindow): void {
  window.webContents.session.on('will-download', (_event, file) => {
    // The session outlives this window, and the next window listens to it, too.
    if (window.isDestroyed()) return
    // Without a title the dialog would show the page's inner address.
    file.setSaveDialogOptions({ title: '保存文件', filters: ownType(file.getFilename()) })
    // An interrupted download that could be resumed is reported again and again.
    let isTold = false
    const tell = (_event: unknown, state: string) => {
      if (state !== 'interrupted' || isTold || window.isDestroyed()) return
      isTold = true
      void tellUnsaved(window, file.getSavePath())
    }
    file.on('updated', tell)
    file.on('done', tell)
  })
}

/** Tells the user, who might take an older file of the same name for the new one. */
const tellUnsaved = (window: BrowserWindow, path: string) =>
  dialog.showMessageBox(window, {
    type: 'error',
    title: '保存文件',
    message: '文件未能保存',
    detail: `${path}\n请检查磁盘空间、网络位置以及文件是否正被其他程序打开，然后重新保存。`,
    buttons: ['知道了'],
    noLink: true,
  })

/** The file type for a save dialog, which then adds the extension to whatever name the user types. */
export function ownType(fileName: string): FileFilter[] {
  const extension = /\.(\w+)$/.exec(fileName)?.[1]
  return extension ? [{ name: `${extension.toUpperCase()} 文件`, extensions: [extension] }] : []
}
