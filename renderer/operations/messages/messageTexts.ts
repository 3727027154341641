import type { MessageCategory, MessageFilters } from '../../api/messages'
import type { PresentedMessage } from '../../core/presentMessage'
import { dayStamp } from '../../common/values/time'

export type CategoryKey = MessageCategory | 'all'

export const categories: { key: CategoryKey; label: string }[] = [
  { key: 'all', label: '全部' },
  { key: 'ACCOUNT', label: '账户' },
  { key: 'ORDER', label: '订单' },
  { key: 'MEMBER', label: '会员' },
  { key: 'POS', label: 'POS' },
  { key: 'SYSTEM', label: '系统' },
]

/** The category that the address names, or all of them. */
export const categoryOf = (query: unknown): CategoryKey =>
  categories.find(({ key }) => key === String(query ?? '').toUpperCase())?.key ?? 'all'

/** What the list shows, and in which order. */
export const modes = {
  'unread-first': { label: '未读优先', is_read: '', sort: 'unread' },
  'unread-only': { label: '仅看未读', is_read: 0, sort: 'unread' },
  'read-only': { label: '仅看已读', is_read: 1, sort: 'unread' },
  newest: { label: '时间最新', is_read: '', sort: 'newest' },
} satisfies Record<string, Pick<MessageFilters, 'is_read' | 'sort'> & { label: string }>
export type Mode = keyof typeof modes

const longDate = new Intl.DateTimeFormat('zh-CN', { year: 'numeric', month: 'long', day: 'numeric' })

function groupLabel(date: Date, now: Date): string {
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)
  if (date.toDateString() === now.toDateString()) return '今天'
  return date.toDateString() === yesterday.toDateString() ? '昨天' : longDate.format(date)
}

/** Groups the messages by day, in the computer's time zone. The days keep the order in which they first occur. */
export function groupByDay(messages: readonly PresentedMessage[], now = new Date()) {
  const days = [...new Set(messages.map(({ send_time }) => dayStamp(send_time)))]
  return days.map(day => {
    const rows = messages.filter(({ send_time }) => dayStamp(send_time) === day)
    const time = rows[0]?.send_time
    const label = time ? groupLabel(new Date(time * 1000), now) : '—'
    return { label: `${label}（${rows.length} 条）`, rows }
  })
}
