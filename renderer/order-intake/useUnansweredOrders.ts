import { forget, sayAfterRestart } from '../common/reminders/remind'
import { stamp } from '../common/values/time'
import { isUnanswered } from '../core/client'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import { customerLine, isSameCustomer, orderCustomer } from './orderPayload'

interface Unanswered {
  customer: ReturnType<typeof orderCustomer>
  /** The keys of the garments. They identify the order even if another customer is chosen for it. */
  garments: readonly number[]
  /** When the order was sent, in Unix seconds. */
  at: number
}

/** The subject of the order's reminder, which stays until the clerk closes it or has looked for the order. */
const creationAt = ({ at }: Unanswered) => `开单 ${at}`

/**
 * Orders whose creation has no answer yet, or got none. They may exist, and the back-end doesn't recognise a repeated
 * request. They are kept when the screen is left, for instance to look for the order. After a restart only the reminder
 * is left.
 */
let unanswered: Unanswered[] = []

/** Keeps the clerk from creating an order twice after a lost answer. */
export function useUnansweredOrders(state: CounterState, messages: Pick<CounterMessages, 'remind' | 'confirmed'>) {
  /** Whether the basket may be this order: with the same garments, or begun again for the same customer. */
  const isInHand = ({ customer, garments }: Unanswered) =>
    state.items.value.some(({ key }) => garments.includes(key)) ||
    isSameCustomer(customer, orderCustomer(state.inHand.value))

  /**
   * Asks the clerk before an order is created that may exist already. It asks at each try until one succeeds: a refusal
   * in between may be due to the order that exists.
   */
  async function mayCreateOrder(): Promise<boolean> {
    const inHand = unanswered.filter(isInHand)
    const last = inHand.at(-1)
    if (!last) return true
    const isLookedFor = await messages.confirmed({
      title: '订单可能已创建',
      text: `${stamp(last.at)} 开单没有收到服务器的答复，订单可能已经创建。请先到订单管理查找：没有这笔订单，再继续开单；已有订单，请直接为它收款，并补打小票和水洗唛，以免重复开单。`,
      yes: '已核对，继续开单',
      no: '暂不开单',
      danger: true,
    })
    if (isLookedFor) for (const order of inHand) forget(creationAt(order))
    return isLookedFor
  }

  async function whileUnanswered<Order>(create: () => Promise<Order>): Promise<Order> {
    const sent = {
      customer: orderCustomer(state.inHand.value),
      garments: state.items.value.map(({ key }) => key),
      at: Date.now() / 1000,
    }
    const warning = `${customerLine(state.inHand.value)}：开单没有收到答复，请先到订单管理查找，勿重复开单；小票和水洗唛需补打`
    unanswered.push(sent)
    const answered = sayAfterRestart(warning, { about: creationAt(sent) })
    try {
      const order = await create()
      unanswered = unanswered.filter(earlier => !isInHand(earlier))
      return order
    } catch (error) {
      if (isUnanswered(error)) messages.remind(warning, { about: creationAt(sent) })
      else unanswered = unanswered.filter(earlier => earlier !== sent)
      throw error
    } finally {
      answered()
    }
  }

  return { mayCreateOrder, whileUnanswered }
}
