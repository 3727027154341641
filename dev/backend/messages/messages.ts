import type { MessageRecord } from '../../../renderer/api/messages'
import type { Account } from '../accounts/accounts'
import { anyone, pageOf, type Routes } from '../frame'
import { waitsLong } from '../operations/dashboard'
import type { Order } from '../orders/orders'
import { partnershipOf } from '../partnerships/partnerships'
import { smsLeft } from '../serviceAccount/sms'
import type { State } from '../state'

declare module '../state' {
  interface State {
    messages: Message[]
  }
}

export type Message = MessageRecord & { uid: number }

type Notice = Omit<Message, 'id' | 'uid'>

/** A notice sent so many hours ago; those older than a day are read. */
function notice(
  hoursAgo: number,
  kind: Pick<Notice, 'category' | 'level' | 'action_type'> & Partial<Pick<Notice, 'action_payload' | 'biz_id'>>,
  title: string,
  content: string,
): Notice {
  const send_time = Math.floor(Date.now() / 1000 - hoursAgo * 3600)
  const is_read = hoursAgo > 24 ? 1 : 0
  return { biz_id: 0, ...kind, title, content, send_time, is_read, read_time: is_read && send_time + 3600 }
}

const maintenance = () =>
  notice(
    50,
    { category: 'SYSTEM', level: 'INFO', action_type: '' },
    '系统维护通知',
    '本周日凌晨 2:00 至 4:00 进行系统维护，期间可能短暂无法登录。',
  )

/** Notices about the user's own store and site. */
const storeNotices = (state: State, { stores, default_store_id, site_id, is_admin }: Account) => {
  const store = state.stores.find(({ id }) => (default_store_id ? id === default_store_id : stores[id]))
  const waiting = state.orders.filter(order => order.store_id === store?.id && waitsLong(order))
  return [
    notice(
      0.3,
      { category: 'ORDER', level: 'WARNING', action_type: 'OPEN_POS_REMINDER' },
      '有订单久未取衣',
      `${store?.store_name ?? ''}有 ${waiting.length} 单待取衣已超过 24 小时，请联系顾客。`,
    ),
    ...(is_admin
      ? [
          notice(
            2,
            { category: 'ACCOUNT', level: 'WARNING', action_type: 'OPEN_SERVICE_ACCOUNT' },
            '短信套餐余量提醒',
            `套餐内剩余短信 ${smsLeft(state, site_id)} 条，用完后从服务账户扣费，请保持余额充足。`,
          ),
        ]
      : []),
    notice(
      27,
      { category: 'POS', level: 'INFO', action_type: 'OPEN_POS_UPDATE' },
      '收银客户端已更新',
      '当前版本改进了水洗唛打印速度，可查看更新内容。',
    ),
    maintenance(),
  ]
}

/** Notices about orders and members of the last weeks, in the stores where the user works. */
function businessNotices(state: State, { stores }: Account): Notice[] {
  const hoursSince = (seconds: number) => (Date.now() / 1000 - seconds) / 3600
  const orders = state.orders.filter(({ store_id }) => stores[store_id])
  const aboutOrder = ({ id, order_no, customer_name, timeline, order_status }: Order) =>
    notice(
      hoursSince(timeline.at(-1)?.create_time ?? 0),
      {
        category: 'ORDER',
        level: order_status === 'ABNORMAL' ? 'DANGER' : 'INFO',
        action_type: 'OPEN_ORDER',
        action_payload: { order_id: id },
        biz_id: id,
      },
      order_status === 'ABNORMAL' ? '衣物异常待处理' : '订单已可取衣',
      `${customer_name}的订单 ${order_no} ${order_status === 'ABNORMAL' ? '洗前发现破损，请联系顾客确认后再洗。' : '已全部洗好上挂，请提醒顾客取衣。'}`,
    )
  const members = state.members.filter(({ register_store_id, nickname }) => stores[register_store_id] && nickname)
  return [
    ...orders.filter(({ order_status }) => order_status === 'ABNORMAL').map(aboutOrder),
    ...orders
      .filter(({ order_status }) => order_status === 'READY')
      .slice(-20)
      .map(aboutOrder),
    ...members.slice(-12).map(({ member_id, member_no, nickname, create_time }) =>
      notice(
        hoursSince(create_time),
        {
          category: 'MEMBER',
          level: 'INFO',
          action_type: 'OPEN_MEMBER',
          action_payload: { member_id },
          biz_id: member_id,
        },
        '新会员注册',
        `${nickname}（${member_no}）已成为会员。`,
      ),
    ),
  ]
}

const factoryNotices = (state: State, { factories }: Account) => {
  const bag = state.factoryOrders.findLast(
    ({ status, partner_id }) =>
      status === 'SENT' && factories.includes(partnershipOf(state, partner_id)?.factory_id ?? 0),
  )
  const store = state.stores.find(({ id }) => id === bag?.store_id)
  return [
    ...(bag
      ? [
          notice(
            0,
            { category: 'ORDER', level: 'WARNING', action_type: '' },
            '有衣物等待签收',
            `${store?.store_name ?? ''}送来 ${bag.items.length} 件衣物（${bag.factory_order_no}），请尽快清点入厂。`,
          ),
        ]
      : []),
    maintenance(),
  ]
}

export function seedMessages(state: State): void {
  state.messages = state.accounts
    .flatMap(account =>
      (account.factories.length
        ? factoryNotices(state, account)
        : [...storeNotices(state, account), ...businessNotices(state, account)]
      ).map(notice => ({ ...notice, uid: account.uid })),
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
