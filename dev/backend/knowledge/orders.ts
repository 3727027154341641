import type { KnowledgeDocument, KnowledgeOrder, KnowledgePaymentOption } from '../../../renderer/api/knowledge'
import type { Account } from '../accounts/accounts'
import { anyone, type Call, Refusal, type Routes } from '../frame'
import { paymentCode } from '../platform/paymentChannel'
import type { State } from '../state'

declare module '../state' {
  interface State {
    knowledgeOrders: BookedOrder[]
  }
}

interface BookedOrder extends KnowledgeOrder {
  document_id: number
  payment_expire_at: number
  /** Payment codes by method; asking again returns the same code. */
  codes: Record<string, string>
}

const validity = 15 * 60

export function seedKnowledgeOrders(state: State): void {
  state.knowledgeOrders = []
}

/** The site's orders for a document. Orders that weren't paid in time are closed first. */
const ordersOf = (state: State, siteId: number, documentId: number) =>
  state.knowledgeOrders.map(lapse).filter(order => order.site_id === siteId && order.document_id === documentId)

function lapse(order: BookedOrder): BookedOrder {
  if (order.order_status === 'PENDING' && order.payment_expire_at <= Date.now() / 1000) order.order_status = 'CLOSED'
  return order
}

/** What the site may do with a document, read from its orders. */
export function standingOf(
  state: State,
  siteId: number,
  { id, access_type }: Pick<KnowledgeDocument, 'id' | 'access_type'>,
) {
  const orders = ordersOf(state, siteId, id)
  const isOwned = orders.some(({ order_status }) => order_status === 'PAID')
  const pending = orders.find(({ order_status }) => order_status === 'PENDING')
  return {
    purchase_state: isOwned ? ('OWNED' as const) : pending ? ('PENDING' as const) : ('AVAILABLE' as const),
    pending_order_id: pending?.id ?? 0,
    has_access: isOwned || access_type === 'FREE',
  }
}

export function knowledgeOrderRoutes({ admin }: Routes, state: State) {
  const orderOf = ({ site_id }: Account, id: number) => {
    const order = state.knowledgeOrders.map(lapse).find(order => order.id === id && order.site_id === site_id)
    if (!order) throw new Refusal('订单不存在')
    return order
  }
  const wanted = ({ site_id }: Account, ids: number[]) => {
    const document = state.knowledge.find(({ id }) => id === ids[0])
    if (!document) throw new Refusal('资料不存在或已下架')
    const { purchase_state, has_access } = standingOf(state, site_id, document)
    if (has_access) throw new Refusal('当前资料无需购买下载权益')
    if (purchase_state === 'PENDING') throw new Refusal('已有未过期待支付订单，请继续支付', 409)
    return document
  }

  type Purchase = Call<{ document_ids: number[]; purchase_store_id: number }>
  admin.post('laundry/knowledge/order/quote', anyone, ({ account, body }: Purchase) => ({
    payable_amount: wanted(account, body.document_ids).price,
  }))
  admin.post('laundry/knowledge/order', anyone, ({ account, body }: Purchase): KnowledgeOrder => {
    const document = wanted(account, body.document_ids)
    const id = state.knowledgeOrders.length + 1
    const order: BookedOrder = {
      id,
      order_no: `ZL${String(id).padStart(10, '0')}`,
      order_status: 'PENDING',
      payable_amount: document.price,
      site_id: account.site_id,
      buyer_user_id: account.uid,
      payment_expire_at: Math.floor(Date.now() / 1000) + validity,
      document_id: document.id,
      codes: {},
    }
    state.knowledgeOrders.push(order)
    return order
  })
  admin.get('laundry/knowledge/order/payment-options', anyone, (): KnowledgePaymentOption[] => [
    { key: 'wechatpay', name: '微信支付' },
    { key: 'alipay', name: '支付宝' },
  ])
  admin.get('laundry/knowledge/order/:id', anyone, ({ account, id }): KnowledgeOrder => orderOf(account, id))
  admin.post('laundry/knowledge/order/:id/pay', anyone, ({ account, id, body }: Call<{ pay_type: string }>) => {
    const order = orderOf(account, id)
    if (order.order_status !== 'PENDING') throw new Refusal('订单已结束，不能继续支付')
    order.codes[body.pay_type] ??= paymentCode(state, () => {
      if (lapse(order).order_status === 'PENDING') order.order_status = 'PAID'
    })
    return { code_url: order.codes[body.pay_type] }
  })
  admin.post('laundry/knowledge/order/:id/close', anyone, ({ account, id }) => {
    const order = orderOf(account, id)
    if (order.order_status === 'PENDING') order.order_status = 'CLOSED'
  })
}
