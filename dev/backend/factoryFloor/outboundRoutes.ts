import type { OutboundItem, OutboundOptions } from '../../../renderer/api/outbound'
import { FACTORY_STATUS_LABELS } from '../../../renderer/common/values/statusNames'
import type { PageResult } from '../../../renderer/core/client'
import { factoryOf } from '../factories/factories'
import { factoryOrderOf } from '../factoryOrders/factoryOrders'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { partnershipOf } from '../partnerships/partnerships'
import { garmentQr } from '../printing/printing'
import type { State } from '../state'
import { type BaggedGarment, garmentsOf } from './batches'
import { dispatch, signForReturns } from './dispatch'

const minute = 60_000

export function outboundRoutes({ admin }: Routes, state: State) {
  admin.get(
    'laundry/factory/outbound',
    'laundry_factory_outbound_list',
    ({ account, query }): PageResult<OutboundItem> => {
      const { id } = factoryOf(state, account, Number(query.factory_id))
      const { keyword = '', factory_order_id, qr_code, customer_mobile = '', source_store_id, ...when } = query
      const found = (query.mode === 'out' ? gone(state, id) : finished(state, id))
        .filter(({ bag }) => !factory_order_id || bag.id === Number(factory_order_id))
        .filter(({ bag }) => !source_store_id || bag.store_id === Number(source_store_id))
        .filter(({ sent }) => sent.order.customer_mobile.includes(customer_mobile))
        .filter(one => !qr_code || qrOf(one) === qr_code)
        .filter(({ at }) => at >= Number(when.start_time ?? 0) && at <= Number(when.end_time ?? Infinity))
        .filter(
          ({ bag, sent }) =>
            !keyword ||
            [bag.factory_order_no, sent.garment.item_code, storeOf(bag.store_id)?.store_name ?? ''].some(text =>
              text.toLowerCase().includes(keyword.toLowerCase()),
            ),
        )
      const page = pageOf(found, query)
      return { ...page, data: page.data.map(one => shown(one, query.mode === 'out')) }
    },
  )
  admin.get(
    'laundry/factory/outbound/options',
    'laundry_factory_outbound_list',
    ({ account, query }): OutboundOptions => {
      const { id } = factoryOf(state, account, Number(query.factory_id))
      const stores = state.partnerships.filter(({ factory_id }) => factory_id === id)
      return {
        source_stores: [...new Set(stores.map(({ client_store_id }) => client_store_id))].map(id => ({
          id,
          store_name: storeOf(id)?.store_name ?? '',
        })),
      }
    },
  )
  admin.post(
    'laundry/factory/order/:id/out',
    'laundry_factory_order_out',
    ({ account, id, body }: Call<{ qr_codes: readonly string[]; remark: string }>) => {
      const bag = factoryOrderOf(state, account, id)
      const factory = factoryOf(state, account, partnershipOf(state, bag.partner_id)?.factory_id ?? 0)
      if (!body.qr_codes.length || body.qr_codes.length > 200) throw new Refusal('单次须有 1 至 200 件衣物出厂')
      const ready = new Map(
        finished(state, factory.id)
          .filter(one => one.bag === bag)
          .map(one => [qrOf(one), one.sent]),
      )
      const garments = [...new Set(body.qr_codes)].map(code => {
        const sent = ready.get(code)
        if (!sent) throw new Refusal(`衣物 ${code.split(':').at(-1)} 未完工或已出厂`, 409)
        return sent
      })
      dispatch(state, bag, garments, account.real_name)
      setTimeout(() => signForReturns(state, [bag]), minute).unref()
    },
  )

  const storeOf = (id: number) => state.stores.find(store => store.id === id)
  const qrOf = ({ bag, sent }: BaggedGarment) => garmentQr(storeOf(bag.store_id)?.site_id ?? 0, sent.garment.item_code)

  const shown = (one: Timed, isGone: boolean): OutboundItem => {
    const { bag, sent, at } = one
    const { garment, order } = sent
    return {
      factory_order_id: bag.id,
      factory_order_no: bag.factory_order_no,
      factory_order_item_id: sent.id,
      item_code: garment.item_code,
      factory_item_code: garment.item_code,
      qr_code: qrOf(one),
      service_name: garment.service_name,
      wash_method_name: garment.wash_method_name,
      service_level_name: garment.service_level_name,
      source_store_name: storeOf(bag.store_id)?.store_name ?? '',
      source_store_code: storeOf(bag.store_id)?.store_code ?? '',
      production_completed_at: isGone ? 0 : at,
      factory_out_time: isGone ? at : 0,
      customer_mobile: order.customer_mobile,
      status_name: FACTORY_STATUS_LABELS[garment.factory_status || 'UNKNOWN'],
    }
  }
}

interface Timed extends BaggedGarment {
  at: number
}

/** Garments that are washed, and still in the factory. */
export function finished(state: State, factoryId: number): Timed[] {
  const completed = new Map(
    state.batches
      .filter(({ status }) => status === 'COMPLETED')
      .flatMap(({ items, completed_at }) => items.map(({ sent }) => [sent, completed_at] as const)),
  )
  return garmentsOf(state, factoryId).flatMap(({ bag, sent }) => {
    const at = completed.get(sent)
    return at && sent.garment.factory_status === 'FACTORY_PROCESSING' ? [{ bag, sent, at }] : []
  })
}

/** Garments that have left the factory, the latest first. */
function gone(state: State, factoryId: number): Timed[] {
  const times = new Map(
    state.factoryOrders
      .flatMap(({ handovers }) => handovers)
      .filter(({ handover_type }) => handover_type === 'RETURN_TO_STORE')
      .flatMap(({ items = [], sent_at }) => items.map(({ id }) => [id, sent_at] as const)),
  )
  return garmentsOf(state, factoryId)
    .flatMap(one => {
      const at = times.get(one.sent.id)
      return at ? [{ ...one, at }] : []
    })
    .sort((one, other) => other.at - one.at)
}
