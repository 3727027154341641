import type { MessageRecord } from '../api/messages'

export type MessageIcon = 'wallet' | 'clock' | 'member' | 'bell' | 'setting'
export type MessageTone = 'danger' | 'warning' | 'success' | 'primary'

export interface PresentedMessage extends MessageRecord {
  /** The text of the row's button; empty: none. */
  actionLabel: string
  icon: MessageIcon
  tone: MessageTone
}

const actionLabels: Partial<Record<string, string>> = {
  OPEN_SERVICE_ACCOUNT: '去充值',
  OPEN_ORDER: '查看订单',
  OPEN_MEMBER: '查看会员',
  OPEN_POS_REMINDER: '去处理',
  OPEN_POS_UPDATE: '去更新',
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
    actionLabel: actionLabels[message.action_type] ?? (message.is_read ? '' : '标为已读'),
    icon: icons[message.category] ?? 'bell',
    tone: tone(message),
  }
}
