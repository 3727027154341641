import { displaySlotCode } from '../../../../bridge/slot-codes'
import type { ConveyorLocation } from '../../../api/conveyors'

type Item = Pick<ConveyorLocation['item'], 'item_status' | 'rack_status' | 'process_mode' | 'factory_status'>
type Location = Pick<ConveyorLocation, 'located' | 'conveyor' | 'slot'> & { item: Item }

/** The garment's place in words. */
export function locationText({ located, conveyor, slot }: Omit<Location, 'item'>): string {
  if (!located) return '未分配'
  return `${conveyor?.conveyor_name || '输送线'} · ${displaySlotCode(slot?.slot_code) || '未知挂位'}`
}

const isAway = ({ process_mode, factory_status }: Item) =>
  process_mode === 'FACTORY' && factory_status !== 'STORE_RECEIVED'

/** Whether a slot may be given to the garment. */
export function rackable({ located, item }: Location): boolean {
  if (located) return false
  if (item.item_status === 'READY') return item.rack_status === 'RACKED' || item.rack_status === 'UNRACKED'
  return item.item_status === 'PROCESSING' && !isAway(item)
}

/** What the clerk should know before giving the garment a slot; null if there is nothing. */
export function rackNotice(location: Location, isTakenByLine: boolean): { isWarning: boolean; text: string } | null {
  const { located, item } = location
  const warning = (text: string) => ({ isWarning: true, text })
  const isOver = ['READY', 'COMPLETED', 'CANCELLED'].includes(item.item_status)
  if (isAway(item) && !isOver) return warning('工厂代洗衣物须先完成回店签收。')
  if (located) return { isWarning: false, text: '衣物已有挂位。如需变更位置，请使用“移位”。' }
  if (!isTakenByLine) {
    return warning('这台输送线不适用于该衣物；请选择适用设备，或在洗衣订单中确认普通待取区。')
  }
  return rackable(location) ? null : warning('当前衣物上挂状态不允许分配输送线挂位，请核对订单状态。')
}

/** Writes 7 as 007. */
export const slotNumber = (no: number) => String(no).padStart(3, '0')
