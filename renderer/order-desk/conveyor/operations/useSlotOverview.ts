import { onScopeDispose } from 'vue'
import { type ConveyorSlot, getConveyorSlots } from '../../../api/conveyors'
import { useLoaded } from '../../../common/useLoaded'
import type { ConveyorPanelState } from '../useConveyorPanel'

const limit = 120
const pagesAtOnce = 4

/** All slots of the line that match the filters. There can be thousands. */
export function useSlotOverview(panel: ConveyorPanelState) {
  let newest = 0
  onScopeDispose(() => newest++)

  async function readAll(): Promise<ConveyorSlot[]> {
    const number = ++newest
    const { lineId } = panel
    if (!lineId || !panel.may('laundry_conveyor_slot_list')) return []
    const query = { ...panel.slotQuery(), limit }
    const { data, total } = await getConveyorSlots(lineId, { ...query, page: 1 })
    const slots = [data]
    const last = Math.ceil(total / limit)
    // Reads no further pages if a newer reading has begun, or if the screen was left.
    while (slots.length < last && number === newest) {
      const from = slots.length + 1
      const pages = Array.from({ length: Math.min(pagesAtOnce, last - slots.length) }, (_, at) => from + at)
      const answers = await Promise.all(pages.map(page => getConveyorSlots(lineId, { ...query, page })))
      slots.push(...answers.map(answer => answer.data))
    }
    return slots.flat()
  }

  return useLoaded(readAll, '挂位总览加载失败')
}

export type SlotOverview = ReturnType<typeof useSlotOverview>
