import { ElMessage, type MessageHandler } from 'element-plus'

let former: MessageHandler | undefined

/**
 * Replaces its former message. Where garments are scanned one after the other, only the last one is news, and a pile of
 * messages would cover the screen.
 */
export function tellNewest(message: string, type: 'success' | 'info' = 'success'): void {
  former?.close()
  former = ElMessage({ type, message })
}
