import { watchDebounced } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { reactive, ref } from 'vue'
import { useLoaded } from '../../common/useLoaded'
import { usePhotoUploadStore } from '../../photos/upload/usePhotoUploadStore'

const none = { pendingPhotos: 0, pendingBytes: 0 }

/** The photos that exist on this computer only: whoever replaces it must know of them. */
export function usePendingPhotos() {
  const photos = useLoaded(async () => (await window.desktop?.getCameraCacheInfo()) ?? none, '本地照片读取失败')
  const uploads = usePhotoUploadStore()
  const busy = ref<'sync' | 'clear' | null>(null)
  void photos.load()
  // Whoever watches the number sees them leave.
  watchDebounced(() => uploads.tasks, photos.load, { debounce: 500, maxWait: 2000 })

  /** Sends what waits, and then says what the cache still holds: photos leave it only by arriving. */
  async function check(deed: 'sync' | 'clear', done: string): Promise<void> {
    if (busy.value) return
    busy.value = deed
    await uploads.sendAll()
    await photos.load()
    busy.value = null
    const waiting = photos.data?.pendingPhotos
    if (photos.failure) ElMessage.error(photos.failure)
    else if (waiting) ElMessage.warning(`还有 ${waiting} 张照片等待上传`)
    else ElMessage.success(done)
  }

  return reactive({
    photos,
    busy,
    syncNow: () => check('sync', '本地数据已同步'),
    clearCache: () => check('clear', '缓存清理完成'),
  })
}
