import { ElMessage } from 'element-plus'
import { ref, shallowRef } from 'vue'
import { getHold, type OrderHold } from '../../api/holds'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'

/** One hold, read afresh. */
export function useHoldDetail() {
  const detailVisible = ref(false)
  const currentRow = shallowRef<OrderHold | null>(null)
  const { latest } = useLatest()

  async function view({ id }: OrderHold): Promise<void> {
    try {
      const hold = await latest(() => getHold(id))
      if (!hold) return
      currentRow.value = hold
      detailVisible.value = true
    } catch (error) {
      ElMessage.error(errorText(error, '挂单详情加载失败'))
    }
  }

  return { detailVisible, currentRow, view }
}
