import { watchDebounced } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { reactive, ref } from 'vue'
import { useLoaded } from '../../common/useLoaded'
import { usePhotoUploadStore } from '../../photos/upload/usePhotoUploadStore'

const none = { pendingPhotos: 0, pendingBytes: 0 }

/** Photos that haven't been uploaded, and so exist only on this computer. Whoever replaces it must know of them. */
export function usePendingPhotos() {
  const photos = useLoaded(async () => (await window.desktop?.getCameraCacheInfo()) ?? none, '本地照片读取失败')
  const uploads = usePhotoUploadStore()
  const busy = ref<'sync' | 'clear' | null>(null)
  void photos.load()
  // Updates the number while photos are being uploaded.
  watchDebounced(() => uploads.tasks, photos.load, { debounce: 500, maxWait: 2000 })

  /** Uploads the waiting photos, and then tells how many are left. Photos leave the cache only by being uploaded. */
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
