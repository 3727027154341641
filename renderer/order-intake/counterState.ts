import { computed, ref, shallowRef } from 'vue'
import type { EligibleCoupon } from '../api/coupons'
import type { Member } from '../api/members'
import type { LaundryOrder } from '../api/orders'
import type { OrderRules } from '../api/orderSettings'
import type { AccessibleStore } from '../api/stores'
import type { BasketItem } from './basket'
import { emptyCatalogue, type Catalogue } from './catalogue'
import { sentAdjustment, type AppliedAdjustment } from './manualAdjustment'
import { orderPayload, type OrderInHand } from './orderPayload'
import { basketTotals } from './pricing'

export const guestNameAtFirst = '散客'

/** What the parts of the counter share: the shop, and the order in the clerk's hand. It lives as long as the screen. */
export function makeCounterState() {
  const stores = shallowRef<AccessibleStore[]>([])
  const selectedStoreId = ref(0)
  /** Null while the order settings aren't known. Until then nothing can be put on hold, and no price can be changed. */
  const orderRules = shallowRef<OrderRules | null>(null)
  const catalogue = shallowRef<Catalogue>(emptyCatalogue)

  const member = shallowRef<Member | null>(null)
  const isGuest = ref(false)
  const guestName = ref(guestNameAtFirst)
  const guestMobile = ref('')
  /** The customer of the last order stays chosen, and the clerk has confirmed nobody for the next one yet. */
  const isFormerCustomer = ref(false)
  const items = shallowRef<readonly BasketItem[]>([])
  const orderRemark = ref('')
  const selectedCoupon = shallowRef<EligibleCoupon | null>(null)
  const manualAdjustment = shallowRef<AppliedAdjustment | null>(null)
  /** The hold that the basket came from; the checkout turns it into the order. */
  const activeHoldId = ref(0)
  /** The order, as soon as the checkout has created it. From then on it can't be changed here. */
  const createdOrder = shallowRef<LaundryOrder | null>(null)

  const selectedStore = computed(() => stores.value.find(({ id }) => id === selectedStoreId.value) ?? null)
  const memberId = computed(() => member.value?.member_id ?? 0)
  const paymentOrderId = computed(() => createdOrder.value?.id ?? 0)
  const hasCustomer = computed(() => member.value !== null || isGuest.value)

  const inHand = computed<OrderInHand>(() => ({
    storeId: selectedStoreId.value,
    member: member.value,
    guestName: guestName.value,
    guestMobile: guestMobile.value,
    remark: orderRemark.value,
    items: items.value,
    coupon: selectedCoupon.value,
    adjustment: manualAdjustment.value && sentAdjustment(manualAdjustment.value),
  }))
  const totals = computed(() => basketTotals(inHand.value))

  return {
    stores,
    selectedStoreId,
    selectedStore,
    orderRules,
    catalogue,
    member,
    memberId,
    isGuest,
    guestName,
    guestMobile,
    isFormerCustomer,
    hasCustomer,
    items,
    orderRemark,
    selectedCoupon,
    manualAdjustment,
    activeHoldId,
    createdOrder,
    paymentOrderId,
    inHand,
    totals,
    orderPayload: () => orderPayload(inHand.value, catalogue.value.attributes),
  }
}

export type CounterState = ReturnType<typeof makeCounterState>
