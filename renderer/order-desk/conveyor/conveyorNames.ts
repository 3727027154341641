import type { ConveyorLogAction, ConveyorSlotStatus, ConveyorStatus } from '../../api/conveyors'

const conveyorStatuses: Record<ConveyorStatus, string> = { 0: '停用', 1: '正常', 2: '离线', 3: '故障' }
export const conveyorStatusText = (status: number) => conveyorStatuses[status as ConveyorStatus] ?? '未知'

/** The states that slots can be filtered by. The state of a single slot is shown with the back-end's `status_name`. */
export const slotStatuses: { value: ConveyorSlotStatus | -1; label: string }[] = [
  { value: -1, label: '全部挂位' },
  { value: 0, label: '空闲' },
  { value: 1, label: '占用' },
  { value: 2, label: '锁定' },
  { value: 3, label: '故障' },
]

export const conveyorLogActions: Record<ConveyorLogAction, string> = {
  RACK: '上挂分配',
  LOCATE: '找衣',
  MOVE: '移位',
  RELEASE: '手动释放',
  UNRACK: '取衣释放',
  LOCK: '锁定',
  UNLOCK: '解锁',
  FAULT: '故障',
  RECOVER: '恢复',
  INVENTORY: '盘点',
  ERROR: '异常',
}

const results = new Map([
  ['SUCCESS', '成功'],
  ['NORMAL', '成功'],
  ['DIFFERENCE', '有差异'],
])
export const conveyorResultText = (result: string) => results.get(result) ?? result
