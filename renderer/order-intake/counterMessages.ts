import { ElMessage, type MessageHandler } from 'element-plus'
import { getCurrentScope, onScopeDispose } from 'vue'
import { confirmed } from '../common/deeds/confirmThen'
import { remind } from '../common/reminders/remind'
import { tellNewest } from '../common/reminders/tellNewest'

type NoticeType = 'warning' | 'info'

/** What the counter tells the clerk. A new hint replaces the former one, so that they don't pile up. */
export function useCounterMessages() {
  let shown: { type: NoticeType; text: string; toast: MessageHandler } | null = null

  function showNotice(type: NoticeType, text: string): void {
    if (shown?.type === type && shown.text === text) return
    shown?.toast.close()
    const toast = ElMessage({
      type,
      message: text,
      duration: 2500,
      onClose: () => {
        if (shown?.toast === toast) shown = null
      },
    })
    shown = { type, text, toast }
  }

  if (getCurrentScope()) onScopeDispose(() => shown?.toast.close())

  /** Tells how something went. Hints don't replace it; a success replaces the former success. */
  function tell(type: 'success' | 'warning' | 'error', text: string): void {
    if (type === 'success') tellNewest(text)
    else ElMessage({ type, message: text })
  }

  return {
    showWarning: (text: string) => showNotice('warning', text),
    showInfo: (text: string) => showNotice('info', text),
    tell,
    remind,
    confirmed,
  }
}

export type CounterMessages = ReturnType<typeof useCounterMessages>
