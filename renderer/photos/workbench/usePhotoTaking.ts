import { until } from '@vueuse/core'
import { ElMessage, type MessageHandler } from 'element-plus'
import { computed, reactive, ref } from 'vue'
import type { CameraPhotoSaveRequest } from '../../../bridge/desktop-api'
import { errorText } from '../../common/values/errorText'
import { forget, remind } from '../../common/reminders/remind'
import type { Camera } from '../camera/useCamera'
import { usePhotoUploadStore } from '../upload/usePhotoUploadStore'
import { usePhotoPreviews } from './usePhotoPreviews'

/** Noted before anything is waited for, so that the photo goes to its own garment, whichever is chosen meanwhile. */
export interface PhotographedGarment {
  item_code: string
  owner: CameraPhotoSaveRequest
}

interface Texts {
  saved: string
  failure: string
  outsideDesktop: string
}

let notice: MessageHandler | undefined

/** Replaces the last such message: with a photo every second, they would cover the picture. */
function tellSaved(text: string): void {
  notice?.close()
  notice = ElMessage.success(text)
}

/** Saves photos on this computer. They are sent in the background, so nobody waits for the network. */
export function usePhotoTaking(camera: Camera, texts: Texts) {
  const uploads = usePhotoUploadStore()
  const previews = usePhotoPreviews()
  const capturing = ref(false)
  const saving = ref(false)
  const busy = computed(() => capturing.value || saving.value)

  async function save({ item_code, owner }: PhotographedGarment, makeJpeg: () => Promise<Blob>): Promise<void> {
    if (saving.value) return
    const { desktop } = window
    if (!desktop) return void ElMessage.error(texts.outsideDesktop)
    // Names the garment: the next one may lie there when the clerk reads this.
    const about = `衣物 ${item_code} 的照片未保存，需重拍`
    const details = { type: 'error', about, number: item_code } as const
    await whileBusy(async () => {
      const jpeg = await makeJpeg()
      const task = await desktop.saveCameraPhoto(owner, await jpeg.arrayBuffer())
      previews.keep(task.photo_id, jpeg)
      uploads.addTask(task)
      tellSaved(texts.saved)
      forget(about)
    }).catch(error => void remind(`${about}：${errorText(error, texts.failure)}`, details))
  }

  /** No photo is taken while `deed` runs. */
  async function whileBusy<Result>(deed: () => Promise<Result>): Promise<Result> {
    saving.value = true
    try {
      return await deed()
    } finally {
      saving.value = false
    }
  }

  async function capture(garment: PhotographedGarment): Promise<void> {
    if (busy.value) return
    capturing.value = true
    const jpeg = await camera.takePicture()
    if (jpeg) await save(garment, async () => jpeg)
    capturing.value = false
  }

  return reactive({
    previews,
    saving,
    busy,
    busyText: computed(() => (saving.value ? '正在安全保存到本机…' : capturing.value ? '正在处理照片…' : '')),
    save,
    whileBusy,
    capture,
    /**
     * Resolves when the photo in hand is saved. Clerks end a garment with the next key, and if that did nothing, the next
     * garment's photo would go to this one.
     */
    ended: () => until(busy).toBe(false),
  })
}

export type PhotoTaking = ReturnType<typeof usePhotoTaking>
