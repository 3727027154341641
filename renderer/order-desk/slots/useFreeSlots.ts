import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import { type ConveyorSlot, getConveyorSlots } from '../../api/conveyors'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'
import { meantSlot } from './typedSlot'

/** A line's free slots, at most 120 of those searched for, and the one chosen for a garment. Line 0 has none. */
export function useFreeSlots(lineId: () => number, keyword?: () => string) {
  const list = shallowRef<readonly ConveyorSlot[]>([])
  /** The id of the chosen slot; empty: any free one. Any other text was typed, and fits no slot of the list. */
  const chosen = ref<number | string>('')
  const { loading, latest } = useLatest()

  /** Reads the list again, and keeps the chosen slot: after a failed try the garment may hang there already. */
  async function renew(): Promise<void> {
    try {
      const page = await latest(async () => {
        const line = lineId()
        return line ? getConveyorSlots(line, { page: 1, limit: 120, status: 0, keyword: keyword?.() }) : null
      })
      if (!page) return
      list.value = page.data
      // The slot may have been typed before the list had loaded.
      chosen.value = meantSlot(chosen.value, page.data)
    } catch (error) {
      ElMessage.error(errorText(error, '空闲挂位加载失败'))
    }
  }

  /** Reads the list for another line or search. A typed text stays, since it may be in the new list. */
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
    /** Set if the typed slot isn't in the list. The garment isn't given just any slot then. */
    complaint: computed(() => {
      if (typeof chosen.value === 'number' || !chosen.value) return ''
      if (loading.value && !list.value.length) return '空闲挂位正在加载，请稍后再确认'
      return `列表中没有空闲挂位“${chosen.value}”，请重新选择`
    }),
    load,
    renew,
    /**
     * Called after a complaint, since loading the list may have failed. A load that is under way goes on: if each press
     * began a new one, a slow list would never come.
     */
    lookAgain: () => void (loading.value || renew()),
  })
}
