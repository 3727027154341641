import { addLog, type FactoryOrder, newSheet, reach, type SentGarment } from '../factoryOrders/factoryOrders'
import type { State } from '../state'
import { follow } from './follow'

/** Garments leave for their store, with a sheet against which the store counts them. */
export function dispatch(
  state: State,
  bag: FactoryOrder,
  garments: SentGarment[],
  by: string,
  now = Math.floor(Date.now() / 1000),
): void {
  const sheet = newSheet(state, garments, now, {
    id: bag.id * 10_000 + bag.handovers.length,
    handover_type: 'RETURN_TO_STORE',
    handover_type_name: '工厂回店',
    status_name: '待门店签收',
    can_receive: false,
  })
  bag.handovers.push(sheet)
  for (const garment of garments) reach(garment, 'FACTORY_OUT', now)
  follow(bag)
  if (bag.status === 'OUT') bag.factory_out_time = now
  addLog(bag, 'FACTORY_OUT', by, now)
}

/** Lets the stores sign for what has come back. They do that with another program. */
export function signForReturns(state: State, bags = state.factoryOrders, now = Math.floor(Date.now() / 1000)): void {
  for (const bag of bags) {
    for (const sheet of bag.handovers) {
      if (sheet.handover_type !== 'RETURN_TO_STORE' || sheet.status !== 'SENT') continue
      Object.assign(sheet, { status: 'RECEIVED', status_name: '已签收', actual_count: sheet.planned_count })
      const codes = new Set(sheet.items?.map(({ item_code }) => item_code))
      for (const row of sheet.items ?? []) {
        Object.assign(row, { scan_status: 'SCANNED', scan_status_name: '已签收', scan_time: now })
      }
      for (const sent of bag.items) if (codes.has(sent.garment.item_code)) reach(sent, 'STORE_RECEIVED', now)
      addLog(bag, 'STORE_RECEIVE', '门店', now)
      follow(bag)
      if (bag.status === 'STORE_RECEIVED') bag.store_receive_time = now
    }
  }
}
