import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { useMessageStore } from './useMessageStore'

const api = vi.hoisted(() => ({
  getMessagePage: vi.fn(),
  getMessageUnreadCount: vi.fn(),
  markMessageRead: vi.fn(),
  markAllMessagesRead: vi.fn(),
}))
vi.mock('../api/messages', () => api)

const filters = { category: '', is_read: '', keyword: '', sort: 'unread', page: 1, limit: 15 } as const

test('a count that was asked for before a notice was marked doesn’t undo the mark', async () => {
  setActivePinia(createPinia())
  const messages = useMessageStore()
  api.getMessagePage.mockResolvedValue({
    data: [
      { id: 1, is_read: 0, action_type: 'OPEN_ORDER' },
      { id: 2, is_read: 0, action_type: '' },
    ],
    total: 2,
  })
  api.getMessageUnreadCount.mockResolvedValueOnce(2)
  await Promise.all([messages.load(filters), messages.refreshUnreadCount()])

  let answerLate: (count: number) => void = () => {}
  api.getMessageUnreadCount.mockReturnValue(new Promise(resolve => (answerLate = resolve)))
  const late = messages.refreshUnreadCount()
  await messages.markRead(2)
  await messages.markRead(2)
  answerLate(2)
  await late
  expect(messages.unreadCount).toBe(1)
  expect(messages.messages.map(row => row.actionLabel)).toEqual(['查看订单', ''])
  expect(api.markMessageRead).toHaveBeenCalledTimes(1)

  api.markAllMessagesRead.mockResolvedValue(5)
  expect(await messages.markAllRead()).toBe(5)
  expect(messages.messages.every(row => row.is_read)).toBe(true)
  messages.reset()
  expect(messages).toMatchObject({ messages: [], unreadCount: 0, total: 0, loaded: false })
})
