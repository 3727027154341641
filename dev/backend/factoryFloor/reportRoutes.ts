import type { FactoryReportOverview, FactoryStage } from '../../../renderer/api/factoryReports'
import { startOfDay } from '../days'
import { factoryOf } from '../factories/factories'
import { Refusal, type Routes } from '../frame'
import type { State } from '../state'
import { garmentsOf } from './batches'
import { finished } from './outboundRoutes'

const day = 86_400

interface Event {
  stage: FactoryStage
  storeId: number
  method: string
  at: number
}

export function factoryReportRoutes({ admin }: Routes, state: State) {
  admin.get(
    'laundry/factory/report/overview',
    'laundry_factory_report_overview',
    ({ account, query }): FactoryReportOverview => {
      const { id } = factoryOf(state, account, Number(query.factory_id))
      const { start_date = '', end_date = '' } = query
      const [start, end] = [midnight(start_date), midnight(end_date) + day]
      const length = end - start
      if (!(length > 0 && length <= 90 * day)) throw new Refusal('统计日期需在 1 至 90 天内')

      const partners = state.partnerships.filter(({ factory_id }) => factory_id === id)
      const partner = partners.find(one => one.id === Number(query.partner_id))
      const wanted = [partner?.client_store_id, Number(query.store_id)].filter(Boolean)
      const storeIds = [...new Set(partners.map(({ client_store_id }) => client_store_id))].filter(store =>
        wanted.every(one => one === store),
      )
      const events = eventsOf(state, id).filter(({ storeId }) => storeIds.includes(storeId))
      const count = (from: number, to: number, stage: FactoryStage, storeId?: number) =>
        events.filter(
          event =>
            event.stage === stage && event.at >= from && event.at < to && (!storeId || event.storeId === storeId),
        ).length
      const stages = (from: number, to: number, storeId?: number) => ({
        received: count(from, to, 'received', storeId),
        completed: count(from, to, 'completed', storeId),
        outbound: count(from, to, 'outbound', storeId),
      })
      const [now, before] = [stages(start, end), stages(start - length, start)]
      const metric = (stage: FactoryStage) => ({ current: now[stage], previous: before[stage] })
      const storeName = (id: number) => state.stores.find(store => store.id === id)?.store_name ?? ''
      const isWanted = ({ bag }: { bag: { store_id: number } }) => storeIds.includes(bag.store_id)
      const garments = garmentsOf(state, id).filter(isWanted)
      const ready = finished(state, id).filter(isWanted).length
      const inState = (status: string) => garments.filter(({ sent }) => sent.garment.factory_status === status).length

      return {
        range: { start_date, end_date, as_of: Math.floor(Date.now() / 1000) },
        metrics: { received: metric('received'), completed: metric('completed'), outbound: metric('outbound') },
        trend: Array.from({ length: length / day }, (_, at) => ({
          date: new Date((start + at * day + 8 * 3600) * 1000).toISOString().slice(0, 10),
          ...stages(start + at * day, start + (at + 1) * day),
        })),
        current_work: [
          { key: 'waiting', name: '待加工', count: inState('FACTORY_RECEIVED') },
          { key: 'processing', name: '加工中', count: inState('FACTORY_PROCESSING') - ready },
          { key: 'ready_out', name: '待出厂', count: ready },
          { key: 'abnormal', name: '异常', count: inState('ABNORMAL') },
        ],
        store_ranking: storeIds
          .map(store => ({ store_name: storeName(store), ...stages(start, end, store) }))
          .sort((one, other) => other.received - one.received),
        wash_methods: methods(events.filter(({ stage, at }) => stage === 'received' && at >= start && at < end)),
        options: {
          partners: partners.map(({ id, client_store_id }) => ({
            id,
            store_id: client_store_id,
            store_name: storeName(client_store_id),
          })),
          stores: [...new Set(partners.map(({ client_store_id }) => client_store_id))].map(id => ({
            id,
            store_name: storeName(id),
          })),
        },
      }
    },
  )
}

/** The beginning of a day in Shanghai. */
const midnight = (date: string) => startOfDay(Date.parse(`${date}T12:00:00+08:00`) / 1000)

/** When each garment was signed in, washed and sent back, as the sheets and batches tell. */
function eventsOf(state: State, factoryId: number): Event[] {
  const garments = new Map(garmentsOf(state, factoryId).map(({ bag, sent }) => [sent.id, { bag, sent }]))
  const event = (stage: FactoryStage, itemId: number, at: number): Event[] => {
    const one = garments.get(itemId)
    return one && at ? [{ stage, storeId: one.bag.store_id, method: one.sent.garment.wash_method_name, at }] : []
  }
  const sheets = state.factoryOrders.flatMap(({ handovers }) => handovers)
  return [
    ...sheets.flatMap(({ handover_type, items = [], sent_at }) =>
      items.flatMap(({ factory_order_item_id: id, scan_status, scan_time }) => {
        if (handover_type !== 'SEND_TO_FACTORY') return event('outbound', id, sent_at)
        return scan_status === 'SCANNED' ? event('received', id, scan_time) : []
      }),
    ),
    ...state.batches.flatMap(({ items, completed_at }) =>
      items.flatMap(({ sent }) => event('completed', sent.id, completed_at)),
    ),
  ]
}

function methods(events: Event[]): { name: string; count: number }[] {
  const counts = new Map<string, number>()
  for (const { method } of events) counts.set(method, (counts.get(method) ?? 0) + 1)
  return [...counts].map(([name, count]) => ({ name, count })).sort((one, other) => other.count - one.count)
}
