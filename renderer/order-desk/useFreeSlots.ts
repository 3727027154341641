import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import { type ConveyorSlot, getConveyorSlots } from '../api/conveyors'
import { errorText } from '../common/values/errorText'
import { useLatest } from '../common/useLatest'
import { meantSlot } from './typedSlot'

/** The free slots of a line (0: of none), at most 120 of those searched for, and the one where a garment is to hang. */
export function useFreeSlots(lineId: () => number, keyword?: () => string) {
  const list = shallowRef<readonly ConveyorSlot[]>([])
  /** The id of a slot, or nothing: any free one will do. A text was typed, and means none of the list. */
  const chosen = ref<number | string>('')
  const { loading, latest } = useLatest()

  /** The chosen one stays: after a failure the clerk tries again, and the garment hangs there. */
  async function renew(): Promise<void> {
    try {
      const page = await latest(async () => {
        const line = lineId()
        return line ? getConveyorSlots(line, { page: 1, limit: 120, status: 0, keyword: keyword?.() }) : null
      })
      if (!page) return
      list.value = page.data
      // It may have been typed before the list had come.
      chosen.value = meantSlot(chosen.value, page.data)
    } catch (error) {
      ElMessage.error(errorText(error, '空闲挂位加载失败'))
    }
  }

  /** For another line or search. What was typed may be in the new list. */
  function load(): Promise<void> {
    list.value = []
    if (typeof chosen.value === 'number') chosen.value = ''
    return renew()
  }

  return reactive({
    list,
    loading,
    chosen,
    slot: computed(() => list.value.find(({ id }) => id === chosen.value)),
    /** No garment is booked on another slot than the one that was typed. */
    complaint: computed(() =>
      typeof chosen.value === 'string' && chosen.value ? `列表中没有空闲挂位“${chosen.value}”，请重新选择` : '',
    ),
    load,
    renew,
    /** After a complaint: the list may have failed to come. Asked again at each press, a slow one would never come. */
    lookAgain: () => void (loading.value || renew()),
  })
}
