// The counter's screen makes the counter, and everything in that screen uses it:
//
//   const counter = createCounter({ autoPrintOrder })   in the screen; then counter.initialize()
//   const { basket, checkout } = useCounter()           in its columns, drawers and dialogs
//
// Each part is reactive as it is: `order.items`, `v-model="customer.memberDialog"`, `basket.addItem(service)`.
// A value that is taken out of its part no longer follows changes, so take the part.
//
// Its rules: pricing.ts has the prices, and useCustomer.ts the change of the customer. useUnansweredOrders.ts sees to it
// that a basket becomes only one order.
import { inject, provide, reactive, type InjectionKey } from 'vue'
import { useAuthStore } from '../core/useAuthStore'
import { usePermissionStore } from '../core/usePermissionStore'
import { useCounterMessages } from './counterMessages'
import { makeCounterState } from './counterState'
import type { PrintOutcome } from './printWarning'
import { useBasket } from './useBasket'
import { useCatalogue } from './useCatalogue'
import { useCheckout } from './useCheckout'
import { useCounterStart } from './useCounterStart'
import { useCoupon } from './useCoupon'
import { useCustomer } from './useCustomer'
import { useHolds } from './useHolds'
import { useManualAdjustment } from './useManualAdjustment'
import { useOrderRemark } from './useOrderRemark'
import { useServiceDrawer } from './useServiceDrawer'

interface CounterOptions {
  /** Prints the receipt and the wash labels of a new order. */
  autoPrintOrder: (orderId: number, siteId: number, storeId: number) => Promise<PrintOutcome[]>
}

export function createCounter({ autoPrintOrder }: CounterOptions) {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const messages = useCounterMessages()
  const can = (permission: string) => permissions.hasPermission(permission)

  const state = makeCounterState()
  const catalogue = useCatalogue(state)
  const remark = useOrderRemark(state)
  const customer = useCustomer({ state, messages, catalogue })
  const { chooseCustomer, refreshMember } = customer
  const drawer = useServiceDrawer(state, messages)
  const basket = useBasket({ state, messages, openItemDialog: drawer.openItemDialog, chooseCustomer })
  const coupon = useCoupon({ state, messages, can })
  const priceChange = useManualAdjustment(state, messages)
  const holds = useHolds({ state, messages, can, catalogue, customer, selectStore: auth.selectStore })
  const checkout = useCheckout({
    state,
    messages,
    createOrder: holds.createOrder,
    async printOrder(orderId, storeId) {
      if (!auth.isAuthenticated) throw new Error('登录已结束，小票和水洗唛需补打')
      return autoPrintOrder(orderId, auth.siteId, storeId)
    },
    refreshMember,
    refreshCatalog: catalogue.refreshCatalog,
    chooseCustomer,
  })

  const counter = {
    /** The order in hand and the shop: customer, garments, totals, remark, stores, settings. */
    order: reactive(state),
    catalogue: reactive(catalogue),
    customer: reactive(customer),
    drawer: reactive(drawer),
    basket: reactive(basket),
    coupon: reactive(coupon),
    priceChange: reactive(priceChange),
    holds: reactive(holds),
    checkout: reactive(checkout),
    remark: reactive(remark),
    messages,
    can,
    ...useCounterStart({ state, messages, catalogue, holds }),
  }
  provide(counterKey, counter)
  return counter
}

export type Counter = ReturnType<typeof createCounter>

const counterKey: InjectionKey<Counter> = Symbol('counter')

export function useCounter(): Counter {
  const counter = inject(counterKey)
  if (!counter) throw new Error('useCounter works only inside the counter’s screen')
  return counter
}
