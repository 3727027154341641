import { watch } from 'vue'
import { convertHold, getHold, saveHold, type HoldSavePayload, type OrderHold } from '../api/holds'
import { createLaundryOrder, type LaundryOrder, type OrderCreatePayload } from '../api/orders'
import { actOrFind } from '../common/deeds/actOrFind'
import { isRefusal } from '../core/client'
import type { CounterState } from './counterState'
import { holdFinder, isSameBasket } from './holds/findHold'

/**
 * Puts the basket on hold or creates its order, and leaves no hold behind that could become a second order: a basket
 * that came from a hold is saved to that same hold, or turns it into the order.
 */
export function useHoldWrites(state: CounterState, can: (permission: string) => boolean) {
  /** The basket that was sent to be put on hold, without success. The hold may exist, and `find` looks for it. */
  let sent: { basket: HoldSavePayload; find: () => Promise<OrderHold | undefined> } | null = null

  /**
   * The back-end doesn't recognise a repeated request: it would make a second hold, and each of the two could become an
   * order. So a new hold is looked for when its answer was lost, and once more before the basket is sent again.
   */
  async function putAside(basket: HoldSavePayload): Promise<OrderHold> {
    if (state.activeHoldId.value) return saveAgain(basket, state.activeHoldId.value)
    const canFind = can('laundry_order_hold_list') && can('laundry_order_hold_info')
    const again = sent && isSameBasket(sent.basket, basket) ? sent : null
    const made = await sent?.find()
    if (made && !again && can('laundry_order_hold_edit') && can('laundry_order_hold_convert')) {
      // The hold exists, and the basket has changed since: it is saved to that hold, as if this had been restored.
      sent = null
      state.activeHoldId.value = made.id
      return saveAgain(basket, made.id)
    }
    const { find } = (sent = again ?? { basket, find: canFind ? await holdFinder(basket) : async () => undefined })
    const hold = (again && made) ?? (await actOrFind(() => saveHold(basket), find))
    sent = null
    return hold
  }

  /** A hold that may be gone: turned into an order whose answer was lost, or ordered or deleted by a colleague. */
  let goneHoldId = 0

  /** Finds out what has become of a hold whose write was refused. */
  async function lookAfter(id: number): Promise<void> {
    try {
      const { status, bucket } = await getHold(id)
      if (status !== 'ACTIVE') goneHoldId = id
      // Nobody takes up an expired hold, so the basket can become an order of its own.
      else if (bucket === 'expired') state.activeHoldId.value = 0
    } catch (error) {
      if (isRefusal(error)) goneHoldId = id
    }
  }

  async function saveAgain(basket: HoldSavePayload, id: number): Promise<OrderHold> {
    try {
      return await saveHold(basket, id)
    } catch (error) {
      if (isRefusal(error)) await lookAfter(id)
      throw error
    }
  }

  /** Creates the order. A basket that came from a hold turns that hold into the order. */
  async function createOrder(order: OrderCreatePayload): Promise<LaundryOrder> {
    if (sent && !state.activeHoldId.value && can('laundry_order_hold_convert')) {
      // The basket was sent to be put on hold, got no answer, and is paid now after all. If the hold exists, it has to
      // become the order: left in the list, it could become a second one.
      state.activeHoldId.value = (await sent.find().catch(() => undefined))?.id ?? 0
    }
    const holdId = state.activeHoldId.value
    if (!holdId) return createLaundryOrder(order)
    if (!can('laundry_order_hold_convert')) throw new Error('当前角色没有恢复挂单开单权限')
    try {
      const made = await convertHold(holdId, order)
      state.activeHoldId.value = 0
      return made
    } catch (error) {
      if (isRefusal(error)) await lookAfter(holdId)
      else goneHoldId = holdId
      throw error
    }
  }

  // After the basket was emptied, the next order has nothing to do with a hold that is in doubt or gone.
  watch(state.items, ({ length }) => {
    if (length) return
    sent = null
    if (state.activeHoldId.value === goneHoldId) state.activeHoldId.value = 0
  })

  return { putAside, createOrder }
}
