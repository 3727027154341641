import type { ConveyorFacts, ConveyorLog } from '../../../renderer/api/conveyors'
import { Refusal } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    conveyors: Conveyor[]
    /** The oldest first. */
    conveyorLogs: Log[]
  }
}

export interface Conveyor extends ConveyorFacts {
  id: number
  slots: Slot[]
}

/** Where a garment hangs is stored only here. */
export interface Slot {
  id: number
  slot_no: number
  /** 0 in order, 2 locked, 3 faulty. That a slot is occupied follows from `order_item_id`. */
  status: 0 | 2 | 3
  order_item_id: number | null
}

/** Something that was done with a slot, or with the whole line. */
export interface Log extends Omit<ConveyorLog, 'conveyor_name'> {
  conveyor_id: number
}

export interface Place {
  conveyor: Conveyor
  slot: Slot
}

/** Where each garment hangs, by its id. */
export function places({ conveyors }: State): Map<number, Place> {
  const found = new Map<number, Place>()
  for (const conveyor of conveyors) {
    for (const slot of conveyor.slots) {
      if (slot.order_item_id) found.set(slot.order_item_id, { conveyor, slot })
    }
  }
  return found
}

export const isFree = ({ status, order_item_id }: Slot) => status === 0 && !order_item_id

/** A slot's code, for example CS12-000088. */
export const slotCode = ({ conveyor, slot }: Place) => `CS${conveyor.id}-${String(slot.slot_no).padStart(6, '0')}`

/** The store's lines for a category. Switched off lines are left out, others count whatever their state. */
export const linesFor = ({ conveyors }: State, storeId: number, categoryId: number): Conveyor[] =>
  conveyors.filter(
    ({ store_id, status, category_ids }) =>
      store_id === storeId && status !== 0 && (!category_ids || category_ids.includes(categoryId)),
  )

interface Hanging {
  id: number
  item_code: string
}

interface LogFacts {
  action?: Log['action']
  remark?: string
  /** Unix seconds. */
  now?: number
}

/** Hangs up a garment; `slotId` 0 takes the first free slot. */
export function hang(state: State, conveyor: Conveyor, slotId: number, garment: Hanging, facts: LogFacts = {}): void {
  if (conveyor.status !== 1) throw new Refusal('该输送线当前不可用，请选择其他设备')
  const slot = slotId ? conveyor.slots.find(({ id }) => id === slotId) : conveyor.slots.find(isFree)
  if (!slot || !isFree(slot)) throw new Refusal(slotId ? '该挂位已被占用或不可用，请重新选择' : '该输送线没有空闲挂位')
  slot.order_item_id = garment.id
  writeLog(state, { conveyor, slot }, { action: 'RACK', item_code: garment.item_code, ...facts })
}

export function release(state: State, place: Place, { item_code }: Hanging, facts: LogFacts & Pick<Log, 'action'>) {
  place.slot.order_item_id = null
  writeLog(state, place, { item_code, ...facts })
}

/** Adds a log entry; without a slot it is about the whole line. */
export function writeLog(
  state: State,
  { conveyor, slot }: Pick<Place, 'conveyor'> & Partial<Place>,
  { now = Date.now() / 1000, ...entry }: Partial<Log> & Pick<Log, 'action'> & LogFacts,
): void {
  state.conveyorLogs.push({
    create_time: Math.floor(now),
    conveyor_id: conveyor.id,
    slot_code: slot ? slotCode({ conveyor, slot }) : '',
    item_code: '',
    remark: '',
    result: 'SUCCESS',
    ...entry,
  })
}

/** New slots, numbered from `from` + 1 up to `to`. */
export function newSlots({ conveyors }: State, from: number, to: number): Slot[] {
  const last = Math.max(0, ...conveyors.map(({ slots }) => slots.at(-1)?.id ?? 0))
  return Array.from({ length: Math.max(0, to - from) }, (_, at) => ({
    id: last + at + 1,
    slot_no: from + at + 1,
    status: 0,
    order_item_id: null,
  }))
}
