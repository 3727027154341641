import { reactive } from 'vue'
import {
  installPostponed,
  type UpdateContext,
  type UpdateProgress,
  type UpdateRelease,
} from '../../../bridge/desktop-api'
import { errorText } from '../../common/values/errorText'
import { shareRun } from '../../common/deeds/shareRun'
import { checkPosUpdate } from './checkPosUpdate'

export type UpdatePhase =
  'idle' | 'checking' | 'current' | 'available' | 'downloading' | 'ready' | 'installing' | 'error'

/** The updater's state lives with the page, outside any screen: the update dialog and the about panel show it. */
export const posUpdate = {
  state: reactive({
    phase: 'idle' as UpdatePhase,
    context: null as UpdateContext | null,
    /** The release in the last answer. It may also be the installed one, hence `hasUpdate`. */
    release: null as UpdateRelease | null,
    hasUpdate: false,
    /** It can't be put off. An important release can, but is announced at every start. */
    forceUpdate: false,
    dialogVisible: false,
    dontRemind: false,
    error: '',
    progress: { transferred: 0, total: 0, percent: 0, bytesPerSecond: 0 } as UpdateProgress,
  }),
}
const { state } = posUpdate

/** The normal release of which the user doesn't want to be reminded. Only one is remembered. */
const dismissedVersionKey = 'laundry-pos-dismissed-normal-update'

const isDismissed = ({ release_level, version_code }: UpdateRelease) =>
  release_level !== 'IMPORTANT' && localStorage.getItem(dismissedVersionKey) === String(version_code)

const isBusy = () => state.phase === 'downloading' || state.phase === 'installing'

/** Neither a forced update nor one that is under way can be closed. */
export const isUpdatePinned = () => state.forceUpdate || isBusy()

const updateContext = shareRun(async (): Promise<UpdateContext> => {
  if (state.context) return state.context
  if (!window.desktop) throw new Error('当前页面未在桌面客户端中运行')
  const context = await window.desktop.getUpdateContext()
  window.desktop.onUpdateProgress(progress => {
    if (state.phase === 'downloading') state.progress = progress
  })
  return (state.context = context)
})

/** True when a release is available. The check at start-up keeps quiet about one that the user dismissed. */
export const checkForPosUpdate = shareRun(async (manual: boolean): Promise<boolean> => {
  if (isBusy()) throw new Error('正在更新，请稍后再检查')
  state.phase = 'checking'
  state.error = ''
  try {
    const { has_update, force_update, release } = await checkPosUpdate(await updateContext())
    const available = has_update && release !== null
    // A download that began meanwhile goes on with the release that it began with.
    if (isBusy()) return available
    state.forceUpdate = force_update
    state.release = release
    state.hasUpdate = available
    state.dontRemind = false
    state.phase = available ? 'available' : 'current'
    if (!available) state.dialogVisible = false
    else if (manual || force_update || !isDismissed(release)) state.dialogVisible = true
    return available
  } catch (error) {
    if (!isBusy()) {
      fail(error, '检查更新失败，请稍后重试')
      if (manual) state.dialogVisible = false
    }
    throw error
  }
})

export async function initializePosUpdater(): Promise<void> {
  // A failure stays visible in the state, for the about panel.
  if (window.desktop) await checkForPosUpdate(false).catch(() => {})
}

export function showPosUpdateDialog(): void {
  if (state.release) state.dialogVisible = true
}

export function setPosUpdateDialogVisible(visible: boolean): void {
  if (visible || !isUpdatePinned()) state.dialogVisible = visible
}

export function setDontRemind(dontRemind: boolean): void {
  state.dontRemind = dontRemind
}

export function postponePosUpdate(): void {
  if (isUpdatePinned()) return
  if (state.dontRemind && state.release?.release_level === 'NORMAL') {
    localStorage.setItem(dismissedVersionKey, String(state.release.version_code))
  }
  state.dialogVisible = false
}

export const downloadPosUpdate = shareRun(async (): Promise<void> => {
  const { release } = state
  if (!window.desktop || !release) throw new Error('没有可下载的更新版本')
  state.phase = 'downloading'
  state.error = ''
  state.progress = { transferred: 0, total: release.file_size, percent: 0, bytesPerSecond: 0 }
  try {
    await window.desktop.downloadUpdate(toRawCopy(release))
    state.progress.percent = 100
    state.phase = 'ready'
  } catch (error) {
    fail(error, '更新下载或安全校验失败')
    throw error
  }
})

export async function installPosUpdate(): Promise<void> {
  if (!window.desktop || state.phase !== 'ready') throw new Error('更新安装包尚未准备完成')
  state.phase = 'installing'
  state.error = ''
  try {
    await window.desktop.installDownloadedUpdate()
  } catch (error) {
    fail(error, '无法启动更新安装程序')
    if (state.error === installPostponed) state.phase = 'ready'
    throw error
  }
}

function fail(error: unknown, fallback: string): void {
  state.phase = 'error'
  state.error = errorText(error, fallback)
}

/** The bridge takes plain records, not the page's reactive ones. */
const toRawCopy = <T>(record: T): T => JSON.parse(JSON.stringify(record)) as T
