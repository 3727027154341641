import { isRecent, keptList } from '../common/reminders/keptList'
import { forget, remindedSite, sayAfterRestart } from '../common/reminders/remind'
import { stamp } from '../common/values/time'
import { isUnanswered } from '../core/client'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import { customerLine, isSameCustomer, orderCustomer } from './orderPayload'

interface Unanswered {
  site: number
  customer: ReturnType<typeof orderCustomer>
  /** The keys of the garments. They identify the order even if another customer is chosen for it. */
  garments: readonly number[]
  /** When the order was sent, in Unix seconds. It is asked about for a week, since the customer may come back. */
  at: number
}

/** Whether the clerk is still asked about the order. */
const isAskedAbout = ({ at }: Unanswered) => isRecent({ at: at * 1000 })

/** The subject of the order's reminder, which stays until the clerk closes it or is asked about the order. */
const creationAt = ({ at }: Unanswered) => `开单 ${at}`

/**
 * Orders whose creation got no answer. They may exist, and the back-end doesn't recognise a repeated request.
 * They are kept when the screen is left, for instance to look for the order, and when the program is started again, as
 * people do when nothing answers. Garments have new keys then, so these aren't kept.
 */
const unanswered = keptList<Unanswered>('unanswered-orders', ({ site, customer, at }) => ({
  site,
  customer,
  at,
  garments: [],
}))

/** Keeps the clerk from creating an order twice after a lost answer. */
export function useUnansweredOrders(state: CounterState, messages: Pick<CounterMessages, 'remind' | 'confirmed'>) {
  /** Whether the basket may be this order: with the same garments, or begun again for the same customer. */
  const isInHand = ({ site, customer, garments }: Unanswered) =>
    state.items.value.some(({ key }) => garments.includes(key)) ||
    (site === remindedSite.value && isSameCustomer(customer, orderCustomer(state.inHand.value)))

  /**
   * Asks the clerk before an order is created that may exist already. It asks at each try until one succeeds: a refusal
   * in between may be due to the order that exists.
   */
  async function mayCreateOrder(): Promise<boolean> {
    const inHand = unanswered.value.filter(isAskedAbout).filter(isInHand)
    const last = inHand.at(-1)
    if (!last) return true
    for (const order of inHand) forget(creationAt(order))
    return messages.confirmed({
      title: '订单可能已创建',
      text: `${stamp(last.at)} 开单没有收到服务器的答复，订单可能已经创建。请先到订单管理查找：没有这笔订单，再继续开单；已有订单，请直接为它收款，并补打小票和水洗唛，以免重复开单。`,
      yes: '已核对，继续开单',
      no: '暂不开单',
      danger: true,
    })
  }

  /** Creates an order. It counts as unanswered from the beginning, since the program may end before the answer. */
  async function whileUnanswered<Order>(create: () => Promise<Order>): Promise<Order> {
    const sent = {
      site: remindedSite.value,
      customer: orderCustomer(state.inHand.value),
      garments: state.items.value.map(({ key }) => key),
      at: Date.now() / 1000,
    }
    const warning = `${customerLine(state.inHand.value)}：开单没有收到答复，请先到订单管理查找，勿重复开单；小票和水洗唛需补打`
    unanswered.value = [...unanswered.value.filter(isAskedAbout), sent]
    const answered = sayAfterRestart(warning, { about: creationAt(sent) })
    try {
      const order = await create()
      unanswered.value = unanswered.value.filter(earlier => !isInHand(earlier))
      return order
    } catch (error) {
      if (isUnanswered(error)) messages.remind(warning, { about: creationAt(sent) })
      else unanswered.value = unanswered.value.filter(earlier => earlier !== sent)
      throw error
    } finally {
      answered()
    }
  }

  return { mayCreateOrder, whileUnanswered }
}
