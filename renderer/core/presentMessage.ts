import type { MessageRecord } from '../api/messages'

export type MessageIcon = 'wallet' | 'clock' | 'member' | 'bell' | 'setting'
export type MessageTone = 'danger' | 'warning' | 'success' | 'primary'

export interface PresentedMessage extends MessageRecord {
  /** The text of the row's button; empty: none. */
  actionLabel: string
  icon: MessageIcon
  tone: MessageTone
}

interface Action {
  label: string
  /** The screen that it opens. */
  opens: 'home' | 'settings' | 'orders' | 'member'
  query?: (message: MessageRecord) => Record<string, string>
}

const actions: Partial<Record<string, Action>> = {
  OPEN_SERVICE_ACCOUNT: {
    label: '去充值',
    opens: 'settings',
    query: () => ({ section: 'account', account_tab: 'service' }),
  },
  OPEN_ORDER: {
    label: '查看订单',
    opens: 'orders',
    query: ({ action_payload, biz_id }) => ({
      order_id: String(Number(action_payload?.order_id) || biz_id),
      open_detail: '1',
    }),
  },
  OPEN_MEMBER: {
    label: '查看会员',
    opens: 'member',
    query: ({ action_payload }) => ({ member_id: String(Number(action_payload?.member_id) || 0) }),
  },
  OPEN_POS_REMINDER: { label: '去处理', opens: 'home' },
  OPEN_POS_UPDATE: { label: '去更新', opens: 'settings', query: () => ({ section: 'system' }) },
}

/** Where the notice's action leads, if it has one. Factories have a home and settings of their own. */
export function actionTarget(message: MessageRecord, isFactory: boolean) {
  const action = actions[message.action_type]
  if (!action) return undefined
  const { opens, query } = action
  const name = isFactory && (opens === 'home' || opens === 'settings') ? `factory-${opens}` : opens
  return { name, query: query?.(message) }
}

const icons: Partial<Record<string, MessageIcon>> = {
  ACCOUNT: 'wallet',
  ORDER: 'clock',
  MEMBER: 'member',
  POS: 'bell',
  SYSTEM: 'setting',
}

function tone({ level, category }: MessageRecord): MessageTone {
  if (level === 'DANGER') return 'danger'
  if (level === 'WARNING') return 'warning'
  return category === 'MEMBER' ? 'success' : 'primary'
}

export function presentMessage(message: MessageRecord): PresentedMessage {
  return {
    ...message,
    actionLabel: actions[message.action_type]?.label ?? (message.is_read ? '' : '标为已读'),
    icon: icons[message.category] ?? 'bell',
    tone: tone(message),
  }
}
