import type { OperationLogRecord } from '../../../renderer/api/operationLogs'
import { withoutSecrets } from '../../../renderer/settings/system/logRules'
import type { State } from '../state'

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

/** Secrets never reach the log. */
export function logWrite(state: State, write: Omit<LoggedWrite, 'id' | 'create_time' | 'operation' | 'device'>): void {
  const id = (state.operationLogs.at(-1)?.id ?? 0) + 1
  const create_time = Math.floor(Date.now() / 1000)
  const record = { ...write, id, create_time, operation: '', device: '桌面客户端' }
  state.operationLogs.push({ ...record, ...withoutSecrets(record), create_time })
}
