import { defineStore } from 'pinia'
import { ref } from 'vue'
import {
  getMessagePage,
  getMessageUnreadCount,
  markAllMessagesRead,
  markMessageRead,
  type MessageFilters,
} from '../api/messages'
import { errorText } from '../common/values/errorText'
import { useLatest } from '../common/useLatest'
import { presentMessage, type PresentedMessage } from './presentMessage'

/** The user's notices: the page last loaded, and how many are unread. */
export const useMessageStore = defineStore('messages', () => {
  const messages = ref<PresentedMessage[]>([])
  const unreadCount = ref(0)
  const total = ref(0)
  const loaded = ref(false)
  const error = ref('')

  const list = useLatest()
  const count = useLatest()

  async function load(filters: MessageFilters): Promise<void> {
    error.value = ''
    try {
      const page = await list.latest(() => getMessagePage(filters))
      if (!page) return
      messages.value = page.data.map(presentMessage)
      total.value = page.total
      loaded.value = true
    } catch (failure) {
      messages.value = []
      total.value = 0
      error.value = errorText(failure, '消息列表加载失败')
    }
  }

  /** A mark drops the count that is on its way: it may not include the mark yet. Then the present count stays. */
  async function refreshUnreadCount(): Promise<void> {
    unreadCount.value = (await count.latest(getMessageUnreadCount)) ?? unreadCount.value
  }

  async function markRead(id: number): Promise<void> {
    const message = messages.value.find(row => row.id === id)
    if (message?.is_read !== 0) return
    await markMessageRead(id)
    count.drop()
    showAsRead([message])
    unreadCount.value = Math.max(0, unreadCount.value - 1)
  }

  /** Returns how many notices the back-end has marked. */
  async function markAllRead(): Promise<number> {
    const marked = await markAllMessagesRead()
    count.drop()
    showAsRead(messages.value.filter(row => !row.is_read))
    unreadCount.value = 0
    return marked
  }

  function showAsRead(rows: PresentedMessage[]): void {
    const readTime = Math.floor(Date.now() / 1000)
    for (const row of rows) Object.assign(row, presentMessage({ ...row, is_read: 1, read_time: readTime }))
  }

  function reset(): void {
    list.drop()
    count.drop()
    messages.value = []
    unreadCount.value = 0
    total.value = 0
    loaded.value = false
    error.value = ''
  }

  return {
    messages,
    unreadCount,
    total,
    loading: list.loading,
    loaded,
    error,
    load,
    refreshUnreadCount,
    markRead,
    markAllRead,
    reset,
  }
})
