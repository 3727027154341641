import { ElMessage } from 'element-plus'

/** Garments that were held back need somebody. */
export const tellStart = (message: string, blocked: number) =>
  void ElMessage({ type: blocked > 0 ? 'warning' : 'success', message })
