import type { ConveyorOptions, ConveyorSlot } from '../../../renderer/api/conveyors'
import type { PageResult } from '../../../renderer/core/client'
import type { Account } from '../accounts/accounts'
import { catalogueOf } from '../catalogue/catalogue'
import { pageOf, Refusal, type Routes } from '../frame'
import type { State } from '../state'
import { type Conveyor, slotCode } from './conveyors'

export function conveyorRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/conveyor/options', 'laundry_conveyor_options', ({ account }): ConveyorOptions => ({
    conveyors: state.conveyors
      .filter(({ store_id }) => account.stores[store_id])
      .map(({ id, store_id, status, conveyor_name }) => ({ id, store_id, status, conveyor_name })),
    stores: state.stores.filter(({ id }) => account.stores[id]).map(({ id, store_name }) => ({ id, store_name })),
    categories: catalogueOf(state, account.site_id).categories.flatMap(parent =>
      [parent, ...parent.children].map(({ id, category_name }) => ({
        id,
        parent_id: id === parent.id ? 0 : parent.id,
        category_name,
      })),
    ),
    protocols: { MODBUS_TCP: 'Modbus TCP', SERIAL: '串口' },
  }))
  admin.get(
    'laundry/conveyor/:id/slots',
    'laundry_conveyor_slot_list',
    ({ account, id, query }): PageResult<ConveyorSlot> => {
      const { keyword = '', status = '-1' } = query
      const slots = slotsOf(conveyorOf(state, account, id))
        .filter(slot => Number(status) === -1 || slot.status === Number(status))
        .filter(slot => [slot.slot_code, slot.item_code, slot.order_no].some(text => text.includes(keyword)))
      return pageOf(slots, query)
    },
  )

  /** Every slot with what hangs on it. */
  function slotsOf(conveyor: Conveyor): ConveyorSlot[] {
    const hanging = new Set(conveyor.slots.map(({ order_item_id }) => order_item_id))
    const garments = new Map(
      state.orders.flatMap(({ order_no, items }) =>
        items
          .filter(({ id }) => hanging.has(id))
          .map(({ id, service_name, item_code }) => [id, { service_name, item_code, order_no }]),
      ),
    )
    return conveyor.slots.map(slot => {
      const status = slot.order_item_id ? 1 : slot.status
      return {
        id: slot.id,
        store_id: conveyor.store_id,
        conveyor_id: conveyor.id,
        slot_no: slot.slot_no,
        slot_code: slotCode({ conveyor, slot }),
        status,
        status_name: ['空闲', '占用', '锁定', '故障'][status] ?? '',
        order_item_id: slot.order_item_id,
        ...(garments.get(slot.order_item_id ?? 0) ?? { service_name: '', item_code: '', order_no: '' }),
      }
    })
  }
}

export function conveyorOf(state: State, { stores }: Account, id: number): Conveyor {
  const conveyor = state.conveyors.find(conveyor => conveyor.id === id && stores[conveyor.store_id])
  if (!conveyor) throw new Refusal('输送线不存在或无权操作')
  return conveyor
}
