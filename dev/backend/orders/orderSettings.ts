import type { OrderSettings } from '../../../renderer/api/orderSettings'
import type { Account } from '../accounts/accounts'
import { anyone, type Call, mayUse, type Routes } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    /** By site. */
    orderSettings: Map<number, OrderSettings>
  }
}

const mayEdit = 'laundry_order_settings_save'

export function orderSettingsRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/order/settings', anyone, ({ account }) => ({
    ...settingsOf(state, account),
    can_edit: mayUse(account, mayEdit),
  }))
  admin.put(
    'laundry/order/settings',
    mayEdit,
    ({ account, body: { order, pickup } }: Call<OrderSettings>) =>
      void state.orderSettings.set(account.site_id, { order, pickup }),
  )
}

export const settingsOf = (state: State, { site_id }: Account): OrderSettings =>
  state.orderSettings.get(site_id) ?? usualSettings

const usualSettings: OrderSettings = {
  order: { default_fulfillment: 'STORE', allow_hold: true, allow_unpaid: true, allow_manual_adjustment: true },
  pickup: { require_full_payment: true },
}
