import { useTimeoutFn } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { reactive, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import type { MessageFilters } from '../../api/messages'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { errorText } from '../../common/values/errorText'
import { useCurrentWorkspace } from '../../common/useCurrentWorkspace'
import { actionTarget, type PresentedMessage } from '../../core/presentMessage'
import { useMessageStore } from '../../core/useMessageStore'
import { type CategoryKey, categoryOf, type Mode, modes } from './messageTexts'

export const pageSize = 15

export function useMessageCentre() {
  const store = useMessageStore()
  const route = useRoute()
  const router = useRouter()
  const { isFactory } = useCurrentWorkspace()

  const category = ref(categoryOf(route.query.category))
  const keyword = ref('')
  const mode = ref<Mode>('unread-first')
  const page = ref(1)
  /** The message that is being marked as read; 0: none. */
  const handledId = ref(0)
  const isMarkingAll = ref(false)

  const filters = (): MessageFilters => ({
    category: category.value === 'all' ? '' : category.value,
    is_read: modes[mode.value].is_read,
    keyword: keyword.value.trim(),
    sort: modes[mode.value].sort,
    page: page.value,
    limit: pageSize,
  })

  const isLeft = useIsLeft()
  /** Reads nothing once the screen was left: its user may have come back to a new one, whose filters are others. */
  async function load(): Promise<void> {
    if (isLeft()) return
    await store.load(filters())
    // Messages that were read meanwhile may be gone from the list, which then ends before this page.
    const last = Math.max(1, Math.ceil(store.total / pageSize))
    if (store.loading || store.error || store.messages.length || page.value <= last) return
    page.value = last
    await store.load(filters())
  }

  /** Failures are ignored here: the list shows its own, and the unread count stays as it was. */
  const reload = () => void Promise.allSettled([load(), store.refreshUnreadCount()])

  function showPage(target: number): void {
    page.value = target
    reload()
  }

  const search = useTimeoutFn(() => showPage(1), 300, { immediate: false })

  function selectCategory(key: CategoryKey): void {
    category.value = key
    const query = { ...route.query, category: key === 'all' ? undefined : key }
    void router.replace({ name: isFactory.value ? 'factory-messages' : 'messages', query })
    showPage(1)
  }

  function showAll(): void {
    search.stop()
    keyword.value = ''
    mode.value = 'unread-first'
    selectCategory('all')
  }

  async function handle(message: PresentedMessage, failure: string, next: () => unknown): Promise<void> {
    if (handledId.value === message.id) return
    handledId.value = message.id
    try {
      await store.markRead(message.id)
      await next()
    } catch (error) {
      ElMessage.error(errorText(error, failure))
    } finally {
      if (handledId.value === message.id) handledId.value = 0
    }
  }

  const dropRead = () => (mode.value === 'unread-only' ? load() : undefined)

  async function markRead(message: PresentedMessage): Promise<void> {
    if (!message.is_read) await handle(message, '消息已读状态更新失败', dropRead)
  }

  function handleMessageAction(message: PresentedMessage): Promise<void> {
    const target = actionTarget(message, isFactory.value)
    const isAwaited = () => handledId.value === message.id && !isLeft()
    return handle(message, '消息处理失败', () => (target ? isAwaited() && router.push(target) : dropRead()))
  }

  async function markAllRead(): Promise<void> {
    if (isMarkingAll.value) return
    isMarkingAll.value = true
    try {
      const count = await store.markAllRead()
      await load()
      ElMessage.success(count ? `已将 ${count} 条消息标记为已读` : '当前没有未读消息')
    } catch (error) {
      ElMessage.error(errorText(error, '全部已读设置失败'))
    } finally {
      isMarkingAll.value = false
    }
  }

  reload()

  return reactive({
    category,
    keyword,
    mode,
    page,
    handledId,
    isMarkingAll,
    reload,
    showPage,
    search: search.start,
    selectCategory,
    showAll,
    markRead,
    handleMessageAction,
    markAllRead,
  })
}
