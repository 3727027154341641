import { existsSync } from 'node:fs'
import type { Dialog, MessageBoxOptions, SaveDialogOptions } from 'electron'
import type { BrowserWindow } from './browser-window'
import { type PageDialog, showPageDialog } from './page-dialog'

/** If the window goes before the dialog was answered, that counts as cancelling it. */
const ask = (window: unknown, dialog: PageDialog) =>
  (window as BrowserWindow).webContents
    .run(showPageDialog, dialog)
    .catch(() => ({ response: dialog.cancelId, path: '' }))

async function showMessageBox(window: unknown, options: MessageBoxOptions) {
  const { title = '', message, detail = '', buttons = ['OK'], defaultId = 0, cancelId = 0 } = options
  const { response } = await ask(window, { title, message, detail, buttons, defaultId, cancelId })
  return { response, checkboxChecked: false }
}

async function showSaveDialog(window: unknown, options: SaveDialogOptions) {
  const { title = '保存', message = '', defaultPath = '', buttonLabel = '保存' } = options
  const buttons = ['取消', buttonLabel]
  const question = { title, message, detail: '', buttons, defaultId: 1, cancelId: 0, path: defaultPath }
  for (;;) {
    const { response, path } = await ask(window, question)
    if (response === 0 || !path) return { canceled: true, filePath: '' }
    if (!existsSync(path) || (await mayReplace(window, path))) return { canceled: false, filePath: path }
    question.path = path
  }
}

async function mayReplace(window: unknown, path: string): Promise<boolean> {
  const message = `${path} 已存在，要替换它吗？`
  const buttons = ['取消', '替换']
  return (await showMessageBox(window, { title: '替换文件', message, buttons })).response === 1
}

// Both are called with the window that they belong to.
export const dialog = { showMessageBox, showSaveDialog } as Pick<Dialog, 'showMessageBox' | 'showSaveDialog'>
