import { get, put } from '../core/client'

/** The site's rules for taking orders and for handing garments over. */
export interface OrderSettings {
  order: OrderRules
  pickup: { require_full_payment: boolean }
}

export interface OrderRules {
  default_fulfillment: 'STORE' | 'PICKUP_DELIVERY'
  allow_hold: boolean
  allow_unpaid: boolean
  allow_manual_adjustment: boolean
}

/** `can_edit` comes with the answer and is never sent back. */
export const getOrderSettings = () => get<OrderSettings & { can_edit?: boolean }>('laundry/order/settings')

export const saveOrderSettings = (settings: OrderSettings) => put('laundry/order/settings', settings)
