import type { MessageRecord } from '../../../renderer/api/messages'
import type { Account } from '../accounts/accounts'
import { anyone, pageOf, type Routes } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    messages: Message[]
  }
}

export type Message = MessageRecord & { uid: number }

type Notice = Omit<Message, 'id' | 'uid'>

/** A notice sent so many hours ago; yesterday's are read. */
function notice(
  hoursAgo: number,
  kind: Pick<Notice, 'category' | 'level' | 'action_type'>,
  title: string,
  content: string,
): Notice {
  const send_time = Math.floor(Date.now() / 1000 - hoursAgo * 3600)
  const is_read = hoursAgo > 24 ? 1 : 0
  return { ...kind, title, content, send_time, is_read, read_time: is_read && send_time + 3600, biz_id: 0 }
}

const maintenance = () =>
  notice(
    50,
    { category: 'SYSTEM', level: 'INFO', action_type: '' },
    '系统维护通知',
    '本周日凌晨 2:00 至 4:00 进行系统维护，期间可能短暂无法登录。',
  )

const storeNotices = () => [
  notice(
    0.3,
    { category: 'ORDER', level: 'WARNING', action_type: 'OPEN_POS_REMINDER' },
    '有订单即将超过取衣时间',
    '羊绒大衣等 3 件衣物约定今天取衣，请提前联系顾客。',
  ),
  notice(
    2,
    { category: 'ACCOUNT', level: 'DANGER', action_type: 'OPEN_SERVICE_ACCOUNT' },
    '短信余额不足',
    '剩余短信 18 条，用完后取衣通知将无法发送。',
  ),
  notice(5, { category: 'MEMBER', level: 'INFO', action_type: '' }, '会员升级', '本月有 2 位会员升为金卡会员。'),
  notice(
    27,
    { category: 'POS', level: 'INFO', action_type: 'OPEN_POS_UPDATE' },
    '收银客户端有新版本',
    '新版本改进了水洗唛打印速度，建议在营业结束后更新。',
  ),
  maintenance(),
]

const factoryNotices = () => [
  notice(
    1,
    { category: 'ORDER', level: 'WARNING', action_type: '' },
    '有衣物等待签收',
    '人民广场店今天送来 12 件衣物，请尽快清点入厂。',
  ),
  maintenance(),
]

export function seedMessages(state: State): void {
  state.messages = state.accounts
    .flatMap(({ uid, factories }) =>
      (factories.length ? factoryNotices() : storeNotices()).map(notice => ({ ...notice, uid })),
    )
    .map((message, at) => ({ ...message, id: at + 1 }))
}

export function messageRoutes({ admin }: Routes, state: State) {
  const messagesOf = ({ uid }: Account) => state.messages.filter(message => message.uid === uid)
  const unreadOf = (account: Account) => messagesOf(account).filter(({ is_read }) => !is_read)

  admin.get('laundry/message/unread-count', anyone, ({ account }) => ({ count: unreadOf(account).length }))
  admin.get('laundry/message', anyone, ({ account, query }) => {
    const found = messagesOf(account)
      .filter(({ category }) => !query.category || category === query.category)
      .filter(({ is_read }) => !query.is_read || is_read === Number(query.is_read))
      .filter(({ title, content }) => `${title} ${content}`.includes(query.keyword ?? ''))
      .sort((a, b) => (query.sort === 'unread' ? a.is_read - b.is_read : 0) || b.send_time - a.send_time)
    return pageOf(found, query)
  })

  function markRead(messages: Message[]): void {
    const read_time = Math.floor(Date.now() / 1000)
    for (const message of messages) Object.assign(message, { is_read: 1, read_time })
  }

  admin.put('laundry/message/:id/read', anyone, ({ account, id }) =>
    markRead(unreadOf(account).filter(message => message.id === id)),
  )
  admin.put('laundry/message/read-all', anyone, ({ account }) => {
    const unread = unreadOf(account)
    markRead(unread)
    return { count: unread.length }
  })
}
