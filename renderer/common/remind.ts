import { ElMessage } from 'element-plus'

/** What nobody may miss, because it may have had consequences, stays until it is closed. */
export const remind = (text: string, type: 'warning' | 'error' = 'warning') =>
  ElMessage({ type, message: text, duration: 0, showClose: true, grouping: true })
