import { useEventListener } from '@vueuse/core'
import { ElMessage, type MessageHandler } from 'element-plus'

const reminders = new Map<string, MessageHandler>()

/** Pressed for a dialog, it closes every message, too. */
let isEscape = false
useEventListener(
  'keydown',
  ({ key }) => {
    isEscape = key === 'Escape'
    setTimeout(() => (isEscape = false))
  },
  { capture: true },
)

/**
 * What nobody may miss, because it may have had consequences, stays until it is closed. Said again about the same, it
 * takes the former one's place.
 */
export function remind(text: string, type: 'warning' | 'error' = 'warning', about = text): MessageHandler {
  forget(about)
  let message: MessageHandler | undefined
  const stands = () => reminders.get(about) === reminder
  const end = () => stands() && reminders.delete(about)
  function show(): void {
    if (!stands()) return
    const onClose = () => void (isEscape ? setTimeout(show) : end())
    message = ElMessage({ type, message: text, duration: 0, showClose: true, onClose })
  }
  const reminder = {
    close() {
      end()
      message?.close()
    },
  }
  reminders.set(about, reminder)
  show()
  return reminder
}

/** What it was about is done anew, or settled. True when it still stood there. */
export function forget(about: string): boolean {
  const reminder = reminders.get(about)
  reminder?.close()
  return reminder !== undefined
}
