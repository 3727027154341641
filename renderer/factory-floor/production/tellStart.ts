import { ElMessage } from 'element-plus'

/** Blocked garments make the message a warning, since somebody has to take care of them. */
export const tellStart = (message: string, blocked: number) =>
  void ElMessage({ type: blocked > 0 ? 'warning' : 'success', message })
