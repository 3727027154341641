import { dialog, type BrowserWindow, type MessageBoxOptions } from 'electron'
import { setTimeout as sleep } from 'node:timers/promises'
import { countPendingCameraPhotos } from './photo-cache/host-photo-cache'

type Question = Required<Pick<MessageBoxOptions, 'title' | 'message' | 'detail' | 'buttons'>>

/** True for the second button. Closing the box counts as the first one. */
async function ask(window: BrowserWindow, question: Question): Promise<boolean> {
  // A minimised window can be closed from the taskbar. It is restored first, so that the user sees what the question is
  // about.
  if (window.isMinimized()) window.restore()
  const how = { type: 'warning', defaultId: 0, cancelId: 0, noLink: true } as const
  return (await dialog.showMessageBox(window, { ...how, ...question })).response === 1
}

/**
 * How long the page may take to answer, since it needs a while on a busy computer. After five seconds Windows, too,
 * calls a program hung.
 */
const patience = 5000

/**
 * Asks the user if the page says that work would be lost. A page that is dead or hangs says nothing, and the window may
 * be closed.
 */
export async function mayLoseWork(window: BrowserWindow): Promise<boolean> {
  const said = window.webContents.executeJavaScript('globalThis.lostByLeaving').catch(() => '')
  const lost: unknown = await Promise.race([said, sleep(patience)])
  if (typeof lost !== 'string' || lost === '') return true
  return ask(window, {
    title: '退出软件',
    message: lost,
    detail: '确定退出吗？',
    buttons: ['留下', '仍要退出'],
  })
}

export async function mayLeavePhotos(window: BrowserWindow): Promise<boolean> {
  // Photos that can't be counted may be waiting all the same.
  const waiting = await countPendingCameraPhotos().catch(() => 1)
  if (waiting === 0) return true
  return ask(window, {
    title: '仍有照片等待上传',
    message: `还有 ${waiting} 张照片尚未完成上传或清理。`,
    detail: '现在退出不会删除本地照片，下次登录原站点和门店后会继续上传。',
    buttons: ['继续等待', '仍要退出'],
  })
}

/** Asked when the page dies twice within a minute: without a question it would be reopened for ever. */
export async function mayReopenPage(window: BrowserWindow): Promise<boolean> {
  return !(await ask(window, {
    title: '界面停止运行',
    message: '界面反复停止运行。',
    detail: '已保存的订单和照片不受影响。重新打开后仍不能使用时，请退出软件再启动。',
    buttons: ['重新打开', '退出软件'],
  }))
}
