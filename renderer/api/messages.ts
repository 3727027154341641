import { get, getPage, put } from '../core/client'

export type MessageCategory = 'ACCOUNT' | 'ORDER' | 'MEMBER' | 'POS' | 'SYSTEM'

export type MessageActionType =
  'OPEN_SERVICE_ACCOUNT' | 'OPEN_ORDER' | 'OPEN_MEMBER' | 'OPEN_POS_REMINDER' | 'OPEN_POS_UPDATE'

/** A notice for the site's users. Times are Unix seconds. */
export interface MessageRecord {
  id: number
  title: string
  content: string
  send_time: number
  is_read: 0 | 1
  read_time: number
  category: MessageCategory
  /** "DANGER", "WARNING" or anything else. */
  level: string
  action_type: MessageActionType | ''
  action_payload?: { order_id?: number; member_id?: number }
  /** The business record that the notice concerns. It leads to the order if `action_payload` names none. */
  biz_id: number
}

/** A filter that isn't set is sent as empty text. */
export interface MessageFilters {
  category: MessageCategory | ''
  is_read: 0 | 1 | ''
  keyword: string
  sort: 'newest' | 'unread'
  page: number
  limit: number
}

type Count = { count?: number } | null

export const getMessagePage = (filters: MessageFilters) => getPage<MessageRecord>('laundry/message', filters)
export const getMessageUnreadCount = async () => Number((await get<Count>('laundry/message/unread-count'))?.count ?? 0)
export const markMessageRead = (id: number) => put(`laundry/message/${id}/read`)
/** Answers how many notices were marked. */
export const markAllMessagesRead = async () => Number((await put<Count>('laundry/message/read-all'))?.count ?? 0)
