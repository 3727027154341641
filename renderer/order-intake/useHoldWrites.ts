import { watch } from 'vue'
import { convertHold, getHold, saveHold, type HoldSavePayload, type OrderHold } from '../api/holds'
import { createLaundryOrder, type LaundryOrder, type OrderCreatePayload } from '../api/orders'
import { actOrFind } from '../common/deeds/actOrFind'
import { isRefusal } from '../core/client'
import type { CounterState } from './counterState'
import { holdFinder, isSameBasket } from './holds/findHold'

/**
 * Makes a hold of the basket, or its order, and never two of them: a basket that came from a hold is put aside as the
 * same one, and becomes its order.
 */
export function useHoldWrites(state: CounterState, can: (permission: string) => boolean) {
  /** A basket that was sent, and may be on hold although nobody said so. */
  let sent: { basket: HoldSavePayload; find: () => Promise<OrderHold | undefined> } | null = null

  /**
   * Nothing tells a repetition from a second hold, and each of two could become an order. So a new one is looked for
   * when its answer was lost, and before it is sent again.
   */
  async function putAside(basket: HoldSavePayload): Promise<OrderHold> {
    if (state.activeHoldId.value) return saveAgain(basket, state.activeHoldId.value)
    const canFind = can('laundry_order_hold_list') && can('laundry_order_hold_info')
    const again = sent && isSameBasket(sent.basket, basket) ? sent : null
    const made = await sent?.find()
    if (made && !again && can('laundry_order_hold_edit') && can('laundry_order_hold_convert')) {
      // What has changed since goes over it, as if it had been taken up again.
      sent = null
      state.activeHoldId.value = made.id
      return saveAgain(basket, made.id)
    }
    const { find } = (sent = again ?? { basket, find: canFind ? await holdFinder(basket) : async () => undefined })
    const hold = (again && made) ?? (await actOrFind(() => saveHold(basket), find))
    sent = null
    return hold
  }

  /** The hold that may be an order by now, since an answer was lost, or that a colleague has made one or deleted. */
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

  /** A basket that came from a hold becomes the order of that hold. */
  async function createOrder(order: OrderCreatePayload): Promise<LaundryOrder> {
    if (sent && !state.activeHoldId.value && can('laundry_order_hold_convert')) {
      // Put aside without an answer, and paid after all: left on hold, it could become a second order.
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

  // What follows an emptied basket is an order of its own: nothing else can become the order of such a hold.
  watch(state.items, ({ length }) => {
    if (length) return
    sent = null
    if (state.activeHoldId.value === goneHoldId) state.activeHoldId.value = 0
  })

  return { putAside, createOrder }
}
