import type * as factory from '../../../renderer/api/factory'
import type * as store from '../../../renderer/api/factorySend'
import { FACTORY_STATUS_LABELS } from '../../../renderer/common/values/statusNames'
import type { PageResult } from '../../../renderer/core/client'
import { type Call, pageOf, type Routes } from '../frame'
import { yuan } from '../money'
import { partnershipOf, settlement } from '../partnerships/partnerships'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import {
  createFactoryOrder,
  type FactoryOrder,
  factoryOrderOf,
  mayRead,
  sendFactoryOrder,
  type SentGarment,
  settlementAmount,
  statusOf,
  waitingGarments,
} from './factoryOrders'

const order_statuses: Record<factory.FactoryOrderStatus, string> = {
  DRAFT: '待确认发厂',
  SENT: '已送厂',
  RECEIVED: '工厂已收',
  PROCESSING: '加工中',
  OUT: '已出厂',
  STORE_RECEIVED: '已回店',
  COMPLETED: '已完成',
  CANCELLED: '已取消',
}

export function factoryOrderRoutes({ admin }: Routes, state: State) {
  const factoryOfPartner = (id: number) =>
    state.factories.find(factory => factory.id === partnershipOf(state, id)?.factory_id)
  const storeName = (id: number) => state.stores.find(store => store.id === id)?.store_name ?? ''

  // Stores and factories get the same answer, and each side reads its own part.
  admin.get(
    'laundry/factory/order/options',
    ['laundry_factory_order_options', 'laundry_factory_wait_send_list'],
    ({ account }): store.FactorySendOptions & factory.FactoryOrderOptions => {
      const partnerships = state.partnerships.filter(
        ({ client_store_id, factory_id }) => account.stores[client_store_id] || account.factories.includes(factory_id),
      )
      return {
        partners: partnerships.map(({ id, client_store_id }) => ({
          id,
          client_store_id,
          factory_name: factoryOfPartner(id)?.factory_name ?? '',
        })),
        source_stores: [...new Set(partnerships.map(({ client_store_id }) => client_store_id))].map(id => ({
          id,
          store_name: storeName(id),
        })),
        order_statuses,
      }
    },
  )
  admin.get(
    'laundry/factory/order/wait-send',
    'laundry_factory_wait_send_list',
    ({ account, query }): PageResult<store.FactorySendItem> => {
      const { id } = storeOf(state, account, Number(query.store_id))
      const { keyword = '', partner_id } = query
      const found = waitingGarments(state, id)
        .filter(({ garment }) => !partner_id || garment.factory_partner_id === Number(partner_id))
        .filter(({ order, garment }) =>
          [order.order_no, garment.item_code, garment.service_name].some(text => text.includes(keyword)),
        )
      const page = pageOf(found, query)
      return {
        ...page,
        data: page.data.map(({ order, garment }) => {
          const priced = settlement(state, garment)
          return {
            id: garment.id,
            order_no: order.order_no,
            item_code: garment.item_code,
            service_name: garment.service_name,
            variant_name: garment.variant_name,
            wash_method_name: garment.wash_method_name,
            service_level_name: garment.service_level_name,
            factory_partner_id: garment.factory_partner_id,
            factory_name: factoryOfPartner(garment.factory_partner_id)?.factory_name ?? '',
            store_id: id,
            settlement_price: 'price' in priced ? priced.price : '',
            can_create: 'price' in priced,
            block_reason: 'reason' in priced ? priced.reason : '',
          }
        }),
      }
    },
  )
  admin.get('laundry/factory/order', 'laundry_factory_order_list', ({ account, query }) => {
    const ofFactory = query.side === 'factory'
    const found = state.factoryOrders
      .filter(order => mayRead(state, account, order))
      .filter(order => !ofFactory || order.status !== 'DRAFT')
      .filter(({ store_id }) => !query.source_store_id || store_id === Number(query.source_store_id))
      .filter(({ partner_id }) => !query.factory_id || factoryOfPartner(partner_id)?.id === Number(query.factory_id))
      .filter(order => !query.status || statusOf(order) === query.status)
      .filter(order => isWithin(order.create_time, query.created_from, query.created_to))
      .filter(order => !query.received_only || order.factory_receive_time > 0)
      .filter(order => isWithin(order.factory_receive_time, query.received_from, query.received_to))
      .filter(({ factory_order_no }) => factory_order_no.includes(query.keyword?.toUpperCase() ?? ''))
      .filter(({ items }) => items.some(({ order }) => order.customer_mobile.includes(query.customer_mobile ?? '')))
      .reverse()
    const page = pageOf(found, query)
    return { ...page, data: page.data.map(shownOrder) }
  })
  admin.get('laundry/factory/order/:id', 'laundry_factory_order_info', ({ account, id }) => {
    const order = factoryOrderOf(state, account, id)
    return { ...shownOrder(order), items: order.items.map(shownItem), handovers: order.handovers, logs: order.logs }
  })
  admin.post(
    'laundry/factory/order',
    'laundry_factory_order_add',
    ({ account, body }: Call<{ partner_id: number; item_ids: readonly number[] }>) =>
      shownOrder(createFactoryOrder(state, account, body)),
  )
  admin.post('laundry/factory/order/:id/send', 'laundry_factory_order_send', ({ account, id }) => {
    const order = factoryOrderOf(state, account, id)
    storeOf(state, account, order.store_id)
    sendFactoryOrder(state, order, account.real_name)
  })

  /** A factory order as the lists of store and factory show it. */
  function shownOrder(order: FactoryOrder): store.FactoryOrder & factory.FactoryOrder {
    const status = statusOf(order)
    const customers = [...new Set(order.items.map(item => item.order))]
    return {
      id: order.id,
      factory_order_no: order.factory_order_no,
      partner_code: partnershipOf(state, order.partner_id)?.partner_code ?? '',
      source_store_name: storeName(order.store_id),
      factory_name: factoryOfPartner(order.partner_id)?.factory_name ?? '',
      status,
      status_name: order_statuses[status],
      item_count: order.items.length,
      settlement_amount: yuan(settlementAmount(order)),
      clothing_summary: [...new Set(order.items.map(({ garment }) => garment.service_name))].join('、'),
      customer_mobiles: customers.map(({ customer_mobile }) => customer_mobile).filter(Boolean),
      remark: order.remark,
      create_time: order.create_time,
      send_time: order.send_time,
      factory_receive_time: order.factory_receive_time,
      factory_out_time: order.factory_out_time,
      store_receive_time: order.store_receive_time,
      source_orders: customers.map(customer => ({
        order_id: customer.id,
        order_no: customer.order_no,
        customer_name: customer.customer_name,
        customer_mobile: customer.customer_mobile,
        items: order.items.filter(item => item.order === customer).map(sourceItem),
      })),
    }
  }
}

const isWithin = (time: number, from = '0', to = 'Infinity') => time >= Number(from) && time <= Number(to)

const sourceItem = ({ id, garment, settlement_price }: SentGarment): store.FactoryOrderItem => ({
  factory_order_item_id: id,
  item_code: garment.item_code,
  service_name: garment.service_name,
  source_variant_name: garment.variant_name,
  wash_method_name: garment.wash_method_name,
  service_level_name: garment.service_level_name,
  color: garment.color,
  material: garment.material,
  status_name: FACTORY_STATUS_LABELS[garment.factory_status || 'UNKNOWN'],
  settlement_price,
  images: garment.images ?? [],
})

const shownItem = ({ id, garment, processing_time }: SentGarment): factory.FactoryOrderItem => ({
  id,
  factory_item_code: garment.item_code,
  service_name: garment.service_name,
  source_variant_name: garment.variant_name,
  factory_variant_name: garment.variant_name,
  wash_method_name: garment.wash_method_name,
  service_level_name: garment.service_level_name,
  color: garment.color,
  material: garment.material,
  status: garment.factory_status || 'UNKNOWN',
  status_name: FACTORY_STATUS_LABELS[garment.factory_status || 'UNKNOWN'],
  remark: garment.remark,
  processing_time,
})
