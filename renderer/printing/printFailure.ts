import type { PrintResult } from '../../bridge/desktop-api'

/** Electron's own texts, with what a clerk is told. The print log keeps the originals, to be looked up. */
const reasons: Partial<Record<string, string>> = {
  'Invalid deviceName provided': '找不到已选择的打印机，请在打印设置中重新选择',
  'Invalid printer settings': '打印机不接受当前设置，请检查纸张尺寸和份数',
  'Print job canceled': '打印任务已取消',
  'Print job failed': '打印任务失败，请检查打印机',
}

/** Why a print has failed, as a clerk can read it. */
export const printFailure = ({ error }: PrintResult): string => (error && (reasons[error] ?? error)) || '打印失败'
