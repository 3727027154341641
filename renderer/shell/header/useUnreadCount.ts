import { storeToRefs } from 'pinia'
import { useAuthStore } from '../../core/useAuthStore'
import { useMessageStore } from '../../core/useMessageStore'
import { useKeptFresh } from '../useKeptFresh'

/** The user's unread notices; when they can't be counted, the last count stays. */
export function useUnreadCount() {
  const auth = useAuthStore()
  const messages = useMessageStore()
  useKeptFresh(() => {
    if (auth.isAuthenticated) messages.refreshUnreadCount().catch(() => {})
    else messages.reset()
  })
  return storeToRefs(messages).unreadCount
}
