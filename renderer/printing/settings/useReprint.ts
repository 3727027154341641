import { ElMessage } from 'element-plus'
import { reactive, ref, shallowRef, watch } from 'vue'
import { getReprintData, type PrintDataEnvelope } from '../../api/printing'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'
import type { PrintStore } from './usePrintStore'

/** Reads the data of a record in the print log, so that it can be printed again on the store's present printer. */
export function useReprint(store: PrintStore) {
  const { loading, latest, drop } = useLatest()
  const readId = ref(0)
  const envelope = shallowRef<PrintDataEnvelope>()

  async function read(id: number): Promise<void> {
    if (loading.value || !store.ensureScope()) return
    readId.value = id
    try {
      envelope.value = await latest(() => getReprintData(id))
    } catch (error) {
      ElMessage.error(errorText(error, '读取补打数据失败'))
    }
  }

  function clear(): void {
    drop()
    envelope.value = undefined
  }
  watch(() => store.scope, clear)

  return reactive({ loading, readId, envelope, read, clear })
}
