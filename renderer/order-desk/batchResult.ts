import { ElMessage, ElMessageBox } from 'element-plus'
import { h } from 'vue'
import type { BatchEntry, BatchResult } from '../api/orders'
import { answerOf } from '../common/deeds/confirmThen'

const reasons = new Map([
  ['LAUNDRY_ORDER_NOT_FOUND', '订单不存在或无权操作'],
  ['LAUNDRY_ORDER_ITEM_NOT_FOUND', '衣物不存在或无权操作'],
  ['LAUNDRY_STORE_ACCESS_DENIED', '无门店操作权限'],
  ['LAUNDRY_ORDER_STATUS_INVALID', '订单状态已变化'],
  ['LAUNDRY_ORDER_ITEM_STATUS_INVALID', '衣物状态已变化'],
  ['LAUNDRY_OPERATION_NOT_ALLOWED', '非本店洗衣物'],
  ['LAUNDRY_ORDER_NOT_READY', '仍有衣物未上挂'],
  ['LAUNDRY_ORDER_PAYMENT_REQUIRED', '订单尚未结清'],
])

export const batchFailureMessage = (code: string) =>
  reasons.get(code) ?? (code && !code.startsWith('LAUNDRY_') ? code : '操作失败，请刷新后查看')

export const succeeded = ({ success }: BatchEntry) => Number(success) > 0

export const countResults = (results: BatchEntry[]): BatchResult => {
  const success_count = results.filter(succeeded).length
  return { success_count, failed_count: results.length - success_count, results }
}

/** Tells how many entries succeeded, and why each of the others failed. */
export async function showBatchResult(result: BatchResult, labels: ReadonlyMap<number, string>): Promise<void> {
  const failed = result.results.filter(entry => !succeeded(entry))
  if (!failed.length) {
    ElMessage.success(`已处理 ${result.success_count} 项`)
    return
  }
  const lines = failed.map(({ id, code }) => `${labels.get(id) ?? `#${id}`}：${batchFailureMessage(code)}`)
  const text = [`成功 ${result.success_count} 项，失败 ${result.failed_count} 项。`, ...lines].join('\n')
  const look = { whiteSpace: 'pre-line', overflow: 'auto', maxHeight: '50vh' }
  await answerOf(ElMessageBox.alert(h('div', { style: look }, text), '批量操作结果', { type: 'warning' }))
}
