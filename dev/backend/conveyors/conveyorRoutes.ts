import type {
  Conveyor as ShownConveyor,
  ConveyorFacts,
  ConveyorOptions,
  ConveyorSlot,
  ConveyorSlotStatus,
} from '../../../renderer/api/conveyors'
import type { PageResult } from '../../../renderer/core/client'
import type { Account } from '../accounts/accounts'
import { catalogueOf } from '../catalogue/catalogue'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { type Conveyor, isFree, newSlots, type Place, slotCode, writeLog } from './conveyors'

export function conveyorRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/conveyor/options', 'laundry_conveyor_options', ({ account }): ConveyorOptions => ({
    conveyors: state.conveyors
      .filter(({ store_id }) => account.stores[store_id])
      .map(({ id, store_id, status, conveyor_name }) => ({ id, store_id, status, conveyor_name })),
    stores: state.stores.filter(({ id }) => account.stores[id]).map(({ id, store_name }) => ({ id, store_name })),
    categories: categoriesOf(account.site_id),
    protocols: { MODBUS_TCP: 'Modbus TCP', SERIAL: '串口' },
  }))

  admin.get('laundry/conveyor', 'laundry_conveyor_list', ({ account, query }): PageResult<ShownConveyor> => {
    const { id } = storeOf(state, account, Number(query.store_id))
    const page = pageOf(
      state.conveyors.filter(({ store_id }) => store_id === id),
      query,
    )
    return { ...page, data: page.data.map(conveyor => shownConveyor(account, conveyor)) }
  })
  admin.get('laundry/conveyor/:id', 'laundry_conveyor_info', ({ account, id }) =>
    shownConveyor(account, conveyorOf(state, account, id)),
  )
  admin.post('laundry/conveyor', 'laundry_conveyor_add', ({ account, body }: Call<ConveyorFacts>): { id: number } => {
    refuseFacts(account, body)
    const id = Math.max(0, ...state.conveyors.map(conveyor => conveyor.id)) + 1
    state.conveyors.push({ ...body, id, slots: newSlots(state, 0, body.total_slots) })
    return { id }
  })
  admin.put('laundry/conveyor/:id', 'laundry_conveyor_edit', ({ account, id, body }: Call<ConveyorFacts>) => {
    const conveyor = conveyorOf(state, account, id)
    if (body.store_id !== conveyor.store_id) throw new Refusal('输送线不属于当前门店')
    refuseFacts(account, body, id)
    if (!conveyor.slots.slice(body.total_slots).every(isFree)) {
      throw new Refusal('末尾挂位仍被占用、锁定或故障，不能减少挂位数量')
    }
    const { length } = conveyor.slots
    const kept = conveyor.slots.slice(0, body.total_slots)
    Object.assign(conveyor, body, { id, slots: [...kept, ...newSlots(state, length, body.total_slots)] })
  })
  admin.del('laundry/conveyor/:id', 'laundry_conveyor_delete', ({ account, id }) => {
    const conveyor = conveyorOf(state, account, id)
    if (state.conveyorLogs.some(({ conveyor_id }) => conveyor_id === id)) {
      throw new Refusal('该输送线存在操作日志，不能删除')
    }
    state.conveyors.splice(state.conveyors.indexOf(conveyor), 1)
  })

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
  admin.post(
    'laundry/conveyor/slot/:id/status',
    'laundry_conveyor_slot_status',
    ({ account, id, body }: Call<{ slot_status: 0 | 2 | 3; remark: string }>) => {
      const place = slotPlace(state, account, id)
      const { slot } = place
      if (slot.order_item_id) throw new Refusal('挂位已被占用，请先处理衣物')
      if (!body.remark?.trim()) throw new Refusal('请填写原因')
      const action = { 0: slot.status === 3 ? 'RECOVER' : 'UNLOCK', 2: 'LOCK', 3: 'FAULT' } as const
      slot.status = body.slot_status
      writeLog(state, place, { action: action[body.slot_status], remark: body.remark })
    },
  )

  const categoriesOf = (siteId: number) =>
    catalogueOf(state, siteId).categories.flatMap(parent =>
      [parent, ...parent.children].map(({ id, category_name }) => ({
        id,
        parent_id: id === parent.id ? 0 : parent.id,
        category_name,
      })),
    )

  function shownConveyor({ site_id }: Account, { slots, ...facts }: Conveyor): ShownConveyor {
    const count = (status: ConveyorSlotStatus) => slots.filter(slot => stateOf(slot) === status).length
    const occupied = count(1)
    return {
      ...facts,
      category_names: categoriesOf(site_id)
        .filter(({ id }) => facts.category_ids?.includes(id))
        .map(({ category_name }) => category_name),
      slot_stats: { free: count(0), occupied, bound: occupied, locked: count(2), fault: count(3) },
    }
  }

  function refuseFacts(account: Account, facts: ConveyorFacts, id = 0): void {
    storeOf(state, account, facts.store_id)
    if (!facts.conveyor_name?.trim() || !/^[a-z\d][\w-]{0,49}$/i.test(facts.conveyor_code)) {
      throw new Refusal('请填写设备名称和有效编码')
    }
    if (!(facts.total_slots >= 1 && facts.total_slots <= 10_000)) throw new Refusal('挂位数量须为 1～10000')
    if (!facts.category_ids?.length) throw new Refusal('请至少选择一个适用服务分类')
    const hasCode = (conveyor: Conveyor) =>
      conveyor.store_id === facts.store_id && conveyor.conveyor_code === facts.conveyor_code && conveyor.id !== id
    if (state.conveyors.some(hasCode)) throw new Refusal('设备编码已被本店其他输送线使用')
  }

  /** All slots of a line, with the garments that hang there. */
  function slotsOf(conveyor: Conveyor): ConveyorSlot[] {
    const hanging = new Set(conveyor.slots.map(({ order_item_id }) => order_item_id))
    const garments = new Map(
      state.orders.flatMap(({ order_no, items }) =>
        items
          .filter(({ id }) => hanging.has(id))
          .map(({ id, service_name, item_code }) => [id, { service_name, item_code, order_no }]),
      ),
    )
    return conveyor.slots.map(slot => ({
      id: slot.id,
      store_id: conveyor.store_id,
      conveyor_id: conveyor.id,
      slot_no: slot.slot_no,
      slot_code: slotCode({ conveyor, slot }),
      status: stateOf(slot),
      status_name: ['空闲', '占用', '锁定', '故障'][stateOf(slot)] ?? '',
      order_item_id: slot.order_item_id,
      ...(garments.get(slot.order_item_id ?? 0) ?? { service_name: '', item_code: '', order_no: '' }),
    }))
  }
}

const stateOf = ({ order_item_id, status }: Conveyor['slots'][number]): ConveyorSlotStatus =>
  order_item_id ? 1 : status

export function conveyorOf(state: State, { stores }: Account, id: number): Conveyor {
  const conveyor = state.conveyors.find(conveyor => conveyor.id === id && stores[conveyor.store_id])
  if (!conveyor) throw new Refusal('输送线不存在或无权操作')
  return conveyor
}

export function slotPlace(state: State, { stores }: Account, id: number): Place {
  for (const conveyor of state.conveyors) {
    const slot = stores[conveyor.store_id] && conveyor.slots.find(slot => slot.id === id)
    if (slot) return { conveyor, slot }
  }
  throw new Refusal('挂位不存在或无权操作')
}
