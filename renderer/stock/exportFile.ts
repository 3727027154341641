import { ElMessage } from 'element-plus'
import type { Ref } from 'vue'
import { errorText } from '../common/values/errorText'
import { saveFile } from '../common/files/saveFile'
import { useAuthStore } from '../core/useAuthStore'

interface Export {
  /** True while a file is being made. Only one is made at a time. */
  busy: Ref<boolean>
  /** The file's name, to which the date is added. */
  name: string
  read: () => Promise<Blob>
  failure: string
}

/** Offers a file that the back-end makes, unless the store has changed meanwhile. */
export async function exportFile({ busy, name, read, failure }: Export): Promise<void> {
  if (busy.value) return
  const auth = useAuthStore()
  const store = auth.currentStoreId
  busy.value = true
  try {
    const file = await read()
    // The date in UTC: before eight in the morning, Chinese time, it is still yesterday's.
    const day = new Date().toISOString().slice(0, 10)
    if (auth.currentStoreId === store) saveFile(`${name}-${day}.csv`, file)
  } catch (error) {
    ElMessage.error(errorText(error, failure))
  } finally {
    busy.value = false
  }
}
