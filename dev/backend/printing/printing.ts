import type { PrintDocument } from '../../../bridge/desktop-api'
import { isTemplateCode } from '../../../bridge/print-templates'
import type { AttributeSnapshot } from '../../../renderer/api/orders'
import type { PrintDataEnvelope, PrintLogRecord, PrintLogReport } from '../../../renderer/api/printing'
import type { StoreRecord } from '../../../renderer/api/stores'
import { type Place, places, slotCode } from '../conveyors/conveyors'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { type Garment, garmentOf, type Order, orderOf } from '../orders/orders'
import type { State } from '../state'
import { storeOf } from '../stores/stores'

/** One of these permissions is enough. */
const mayPrint = ['laundry_print_order_data', 'laundry_pos_settings_print']

declare module '../state' {
  interface State {
    /** The oldest first. */
    printLogs: PrintLog[]
  }
}

export type PrintLog = PrintLogReport & Pick<PrintLogRecord, 'id' | 'create_time'>

export function seedPrintLogs(state: State): void {
  state.printLogs = []
}

/** The text of a garment's QR code. */
export const garmentQr = (siteId: number, itemCode: string) => `L1:S${siteId}:${itemCode}`

export function printingRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/order/:id/print-data', mayPrint, ({ account, id, query }) => {
    const order = orderOf(state, account, id)
    return printData(state, order, storeOf(state, account, order.store_id), query.template_code)
  })
  admin.get('laundry/order/item/:id/print-data', mayPrint, ({ account, id, query }) => {
    const { order } = garmentOf(state, account, id)
    return printData(state, order, storeOf(state, account, order.store_id), query.template_code, id)
  })

  admin.post('laundry/print/log', mayPrint, ({ account, body }: Call<PrintLogReport>) => {
    orderOf(state, account, body.order_id)
    const id = state.printLogs.length + 1
    state.printLogs.push({ ...body, id, create_time: Math.floor(Date.now() / 1000) })
    return { id }
  })
  admin.get('laundry/print/log', mayPrint, ({ account, query }) => {
    const store = storeOf(state, account, Number(query.store_id))
    const rows = state.printLogs
      .filter(({ template_code }) => !query.template_code || template_code === query.template_code)
      .filter(({ status }) => !query.status || status === query.status)
      .flatMap(({ order_id, order_item_id, ...log }): PrintLogRecord[] => {
        const order = state.orders.find(({ id, store_id }) => id === order_id && store_id === store.id)
        const item = order?.items.find(({ id }) => id === order_item_id)
        return order ? [{ ...log, order_no: order.order_no, item_code: item?.item_code ?? '' }] : []
      })
    return pageOf(rows.reverse(), query)
  })
  admin.get('laundry/print/log/:id/reprint-data', mayPrint, ({ account, id }) => {
    const log = state.printLogs.find(log => log.id === id)
    if (!log) throw new Refusal('打印记录不存在')
    const order = orderOf(state, account, log.order_id)
    return printData(state, order, storeOf(state, account, order.store_id), log.template_code, log.order_item_id)
  })
}

/** The data for printing an order; with `itemId` only for that garment. */
function printData(state: State, order: Order, store: StoreRecord, template = '', itemId = 0): PrintDataEnvelope {
  if (!isTemplateCode(template)) throw new Refusal('不支持的打印模板')
  if (order.order_status === 'CANCELLED') throw new Refusal('订单已取消，没有可打印的单据')
  const garments = order.items.filter(({ item_status }) => item_status !== 'CANCELLED')
  const hanging = places(state)
  const common: PrintDocument = {
    order_id: order.id,
    order_no: order.order_no,
    customer_name: order.customer_name,
    customer_mobile: order.customer_mobile,
    received_at: order.create_time,
    store: { store_name: store.store_name, store_short_name: store.store_short_name },
    pay_status: order.pay_status,
    payable_amount: order.payable_amount,
  }
  const documents =
    template === 'ORDER_RECEIPT'
      ? [receipt(common, garments)]
      : garments.map((garment, at) => ({
          ...common,
          ...garmentDocument(garment, at, store.site_id),
          rack: rackOf(hanging.get(garment.id)),
        }))
  return {
    template_code: template,
    order_id: order.id,
    documents: documents.filter(({ order_item_id }) => !itemId || order_item_id === itemId),
  }
}

/** The total is what the customer pays, so that the garments' prices add up to it. */
const receipt = (order: PrintDocument, garments: Garment[]): PrintDocument => ({
  ...order,
  document_key: `order-${order.order_id}`,
  items: garments.map(({ service_name, variant_name, wash_method_name, final_price }) => ({
    service_name,
    variant_name,
    wash_method_name,
    final_price,
  })),
  item_count: garments.length,
  total_amount: order.payable_amount,
})

const garmentDocument = (garment: Garment, at: number, siteId: number): PrintDocument => ({
  document_key: `item-${garment.id}`,
  order_item_id: garment.id,
  item_position: at + 1,
  item_code: garment.item_code,
  qr_payload: garmentQr(siteId, garment.item_code),
  item: {
    service_name: garment.service_name,
    variant_name: garment.variant_name,
    wash_method_name: garment.wash_method_name,
    color: garment.color,
    material: garment.material,
    final_price: garment.final_price,
    care: names(garment.care_snapshot),
    defects: names(garment.defect_snapshot),
    remark: garment.remark,
  },
})

const rackOf = (place?: Place) => ({
  conveyor_name: place?.conveyor.conveyor_name ?? '',
  slot_code: place ? slotCode(place) : '',
  slot_no: place?.slot.slot_no ?? '',
})

const names = (snapshot: AttributeSnapshot | null) =>
  Object.values(snapshot ?? {}).flatMap(attributes => attributes.map(({ attr_name }) => attr_name))
