import { ElMessage, type MessageHandler } from 'element-plus'

const reminders = new Map<string, MessageHandler>()

/**
 * What nobody may miss, because it may have had consequences, stays until it is closed. Said again about the same, it
 * takes the former one's place.
 */
export function remind(text: string, type: 'warning' | 'error' = 'warning', about = text): MessageHandler {
  forget(about)
  const reminder = ElMessage({ type, message: text, duration: 0, showClose: true })
  reminders.set(about, reminder)
  return reminder
}

/** What it was about is done anew. */
export const forget = (about: string) => reminders.get(about)?.close()
