import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowReactive } from 'vue'
import type { CameraPhotoSaveRequest } from '../../../bridge/desktop-api'
import { errorText } from '../../common/values/errorText'
import { forget, remind } from '../../common/reminders/remind'
import { usePhotoUploadStore } from '../upload/usePhotoUploadStore'
import { usePhotoPreviews } from './usePhotoPreviews'

/** Noted before anything is waited for, so that the photo goes to its own garment, whichever is chosen meanwhile. */
export interface PhotographedGarment {
  item_code: string
  owner: Extract<CameraPhotoSaveRequest, { targetId: number }>
}

interface Texts {
  saved: string
  failure: string
  outsideDesktop: string
}

const busyTexts = { capturing: '正在处理照片…', saving: '正在安全保存到本机…' }

/**
 * Saves photos on this computer. They are sent in the background, so nobody waits for the network. Nor does the next
 * garment wait until this one's photo is saved: on a slow till the clerk is quicker.
 */
export function usePhotoTaking(texts: Texts, currentId: () => number) {
  const uploads = usePhotoUploadStore()
  const previews = usePhotoPreviews()
  /** What is being done with photos, by the id of their garment. */
  const underWay = shallowReactive(new Map<number, keyof typeof busyTexts>())
  const deletingFrom = ref<number>()
  const state = computed(() => underWay.get(currentId()) ?? (deletingFrom.value === currentId() ? 'saving' : undefined))

  /** Saves what `takePicture` answers with, if anything. */
  async function save(
    { item_code, owner }: PhotographedGarment,
    takePicture: () => Promise<Blob | undefined>,
  ): Promise<void> {
    const { targetId } = owner
    if (underWay.has(targetId)) return
    const { desktop } = window
    if (!desktop) return void ElMessage.error(texts.outsideDesktop)
    // Names the garment: the next one may lie there when the clerk reads this.
    const about = `衣物 ${item_code} 的照片未保存，需重拍`
    underWay.set(targetId, 'capturing')
    try {
      const jpeg = await takePicture()
      if (!jpeg) return
      underWay.set(targetId, 'saving')
      const task = await desktop.saveCameraPhoto(owner, await jpeg.arrayBuffer())
      previews.keep(task.photo_id, jpeg)
      uploads.addTask(task)
      // With a photo every second, single messages would cover the picture.
      ElMessage.success({ message: texts.saved, grouping: true })
      forget(about)
    } catch (error) {
      remind(`${about}：${errorText(error, texts.failure)}`, { type: 'error', about, number: item_code })
    } finally {
      underWay.delete(targetId)
    }
  }

  /** For deleting a photo of the current garment. Clerks don't wait for that: the key for photos takes the next one. */
  async function whileDeleting<Result>(deed: () => Promise<Result>): Promise<Result> {
    deletingFrom.value = currentId()
    try {
      return await deed()
    } finally {
      deletingFrom.value = undefined
    }
  }

  return reactive({
    previews,
    underWay,
    saving: computed(() => state.value === 'saving'),
    busy: computed(() => state.value !== undefined),
    busyText: computed(() => (state.value ? busyTexts[state.value] : '')),
    save,
    whileDeleting,
  })
}
