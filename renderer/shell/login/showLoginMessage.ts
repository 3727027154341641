import { ElMessage, type MessageHandler } from 'element-plus'

let shown: { key: string; handler: MessageHandler } | null = null

/** The login has one place for messages: the same one isn't repeated while it stands, any other replaces it. */
export function showLoginMessage(type: 'success' | 'warning' | 'error' | 'info', message: string): void {
  const key = `${type}:${message}`
  if (shown?.key === key) return
  shown?.handler.close()
  const handler = ElMessage({
    type,
    message,
    onClose: () => {
      if (shown?.handler === handler) shown = null
    },
  })
  shown = { key, handler }
}
