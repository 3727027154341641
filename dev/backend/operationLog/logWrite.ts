import type { OperationLogRecord } from '../../../renderer/api/operationLogs'
import { withoutSecrets } from '../../../renderer/settings/system/logRules'
import type { State } from '../state'
import { inChinese, isDeed } from '../vocabulary'

declare module '../state' {
  interface State {
    /** Every write that was carried out, the oldest first. */
    operationLogs: LoggedWrite[]
  }
}

interface LoggedWrite extends OperationLogRecord {
  site_id: number
  create_time: number
}

export function seedOperationLog(state: State): void {
  state.operationLogs = []
}

/** Requests that are sent as writes, but change nothing. */
const questions = /\/(eligible-coupons|locate|quote|resolve|upload-authorize)$/

/** Logs a write, without passwords and other secrets. */
export function logWrite(state: State, write: Omit<LoggedWrite, 'id' | 'create_time' | 'operation' | 'device'>): void {
  if (questions.test(write.url)) return
  const id = (state.operationLogs.at(-1)?.id ?? 0) + 1
  const create_time = Math.floor(Date.now() / 1000)
  state.operationLogs.push(
    withoutSecrets({ ...write, id, create_time, operation: operationOf(write), device: '桌面客户端' }),
  )
}

const methods: Record<string, string> = { POST: '新增', PUT: '修改', DELETE: '删除' }

/** Names a write by area and action, for example "POST laundry/member/7/card" as 会员-卡项新增. */
function operationOf({ type, url }: Pick<LoggedWrite, 'type' | 'url'>): string {
  const words = (url.split('?')[0] ?? '').split(/[/_-]/).filter(inChinese)
  const [area = '', ...rest] = words.map(inChinese)
  return `${area || '系统'}-${rest.join('')}${isDeed(words.at(-1) ?? '') ? '' : (methods[type] ?? '')}`
}
