import { ElMessage, type MessageHandler } from 'element-plus'

let former: MessageHandler | undefined

/** Where one garment follows the other, only the last is news: a pile of messages would lie over what it is about. */
export function tellNewest(message: string, type: 'success' | 'info' = 'success'): void {
  former?.close()
  former = ElMessage({ type, message })
}
