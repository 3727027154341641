import { displaySlotCode } from '../../../bridge/slot-codes'
import {
  type ConveyorSlot,
  type ConveyorSlotStatus,
  getConveyorSlots,
  setConveyorSlotStatus,
} from '../../api/conveyors'
import { actOrFind } from '../../common/deeds/actOrFind'
import { carryOut } from '../../common/deeds/carryOut'
import { askReason } from '../askReason'

interface SlotDeed {
  status: 0 | 2 | 3
  label: string
}

/** How a slot's state can be changed, and from which states. That of an occupied slot can't. */
const deeds: (SlotDeed & { from: ConveyorSlotStatus[] })[] = [
  { status: 2, label: '锁定', from: [0] },
  { status: 3, label: '标记故障', from: [0, 2] },
  { status: 0, label: '恢复', from: [2, 3] },
]

export const slotDeeds = ({ status }: Pick<ConveyorSlot, 'status'>): SlotDeed[] =>
  deeds.filter(({ from }) => from.includes(status))

/** True when it was done. */
export async function changeSlotStatus(slot: ConveyorSlot, status: 0 | 2 | 3, reload: () => unknown): Promise<boolean> {
  const label = deeds.find(deed => deed.status === status)?.label ?? ''
  const reason = await askReason({
    title: '挂位状态',
    text: `确认${label}挂位 ${displaySlotCode(slot.slot_code)}？请填写原因。`,
    yes: `确认${label}`,
    complaint: '请填写原因',
  })
  if (!reason) return false
  return carryOut({
    act: () =>
      actOrFind<unknown>(
        () => setConveyorSlotStatus(slot.id, status, reason),
        async () => {
          const { data } = await getConveyorSlots(slot.conveyor_id, {
            page: 1,
            limit: 1,
            status,
            keyword: slot.slot_code,
          })
          return data.find(({ id }) => id === slot.id)
        },
      ),
    done: `挂位已${label}`,
    failure: '挂位状态调整失败',
    name: `${label}挂位 ${displaySlotCode(slot.slot_code)}`,
    reload,
  })
}
