import { ElMessage } from 'element-plus'
import { reactive, shallowRef } from 'vue'
import { getHold, type OrderHold } from '../../api/holds'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'

/** The hold whose details are shown, as it was read for that. */
export function useHoldDetail() {
  const hold = shallowRef<OrderHold | null>(null)
  const { latest } = useLatest()

  async function view({ id }: OrderHold): Promise<void> {
    try {
      const answer = await latest(() => getHold(id))
      if (answer) hold.value = answer
    } catch (error) {
      ElMessage.error(errorText(error, '挂单详情加载失败'))
    }
  }

  return reactive({ hold, view, clear: () => (hold.value = null) })
}
