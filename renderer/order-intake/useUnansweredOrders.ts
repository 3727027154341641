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
  /** Their keys, by which the order is known whoever is named as its customer next. */
  garments: readonly number[]
  /** The customer may come back days later. */
  at: number
}

/** `at` is in seconds here. */
const isAskedAbout = ({ at }: Unanswered) => isRecent({ at: at * 1000 })

/** The subject of the order's reminder, which stays until the clerk closes it or is asked about the order. */
const creationAt = ({ at }: Unanswered) => `开单 ${at}`

/**
 * Orders whose creation has got no answer. They may exist: nothing tells a repetition from a second order.
 * Kept when the screen is left, for instance to look for the order, and when the program is started again, as people do
 * when nothing answers. Garments have other keys then.
 */
const unanswered = keptList<Unanswered>('unanswered-orders', ({ site, customer, at }) => ({
  site,
  customer,
  at,
  garments: [],
}))

/** Keeps a lost answer from becoming a second order. */
export function useUnansweredOrders(state: CounterState, messages: Pick<CounterMessages, 'remind' | 'confirmed'>) {
  /** The same garments, or others of the same customer, who may just have begun anew. */
  const isInHand = ({ site, customer, garments }: Unanswered) =>
    state.items.value.some(({ key }) => garments.includes(key)) ||
    (site === remindedSite.value && isSameCustomer(customer, orderCustomer(state.inHand.value)))

  /** Asks until the order is made: a refusal in between may well come from the order that exists already. */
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

  /** Kept from the first moment on: the program may end before there is an answer. */
  async function whileUnanswered<Order>(create: () => Promise<Order>): Promise<Order> {
    const sent = {
      site: remindedSite.value,
      customer: orderCustomer(state.inHand.value),
      garments: state.items.value.map(({ key }) => key),
      at: Date.now() / 1000,
    }
    const warning = `${customerLine(state.inHand.value)}：开单没有收到答复，请先到订单管理查找，勿重复开单；小票和水洗唛需补打`
    unanswered.value = [...unanswered.value.filter(isAskedAbout), sent]
    const answered = sayAfterRestart(warning, creationAt(sent))
    try {
      const order = await create()
      unanswered.value = unanswered.value.filter(earlier => !isInHand(earlier))
      return order
    } catch (error) {
      if (isUnanswered(error)) messages.remind(warning, creationAt(sent))
      else unanswered.value = unanswered.value.filter(earlier => earlier !== sent)
      throw error
    } finally {
      answered()
    }
  }

  return { mayCreateOrder, whileUnanswered }
}
