import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { getFactoryOrderItemImages, type FactoryHandoverItem } from '../../api/factory'
import type { GarmentImage } from '../../api/photos'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'
import { useAuthStore } from '../../core/useAuthStore'
import { convertImageToJpeg, largestPhoto } from '../camera/photoJpeg'
import type { Camera } from '../camera/useCamera'
import { currentServerOrigin } from '../upload/photoScopes'
import { isDelivered } from '../upload/runCameraPhotoUpload'
import { usePhotoUploadStore } from '../upload/usePhotoUploadStore'
import { usePhotoTaking, type PhotographedGarment } from '../workbench/usePhotoTaking'
import { inboundPhotoCards, isOnItsWay } from './inboundPhotoCards'

export interface InboundBatch {
  factoryOrderId: number
  /** The garment that is shown first. */
  factoryOrderItemId: number
  factoryOrderNo: string
  sourceStoreName: string
  /** The garments that were scanned in. Only these can be photographed. */
  items: readonly FactoryHandoverItem[]
}

/** The garments of a batch that came into the factory, and the photos that show how they came. */
export function useInboundPhotos(batch: InboundBatch, camera: Camera, close: () => void) {
  const auth = useAuthStore()
  const uploads = usePhotoUploadStore()
  const currentId = ref(batch.factoryOrderItemId)
  const texts = {
    saved: '照片已保存到本机，正在后台上传',
    failure: '照片保存失败',
    outsideDesktop: '请在桌面客户端使用入厂拍照',
  }
  const taking = usePhotoTaking(texts, () => currentId.value)

  const position = computed(() => batch.items.findIndex(item => item.factory_order_item_id === currentId.value))
  const current = computed(() => batch.items[position.value])
  const choose = (id: number) => void (currentId.value = id)

  /** The photos that were read last. Those that have arrived since are shown from this computer. */
  const read = shallowRef({ images: [] as GarmentImage[], at: 0 })
  const { loading, latest } = useLatest()

  const tellFailure = (error: unknown) => void ElMessage.error(errorText(error, '衣物照片加载失败'))

  const workplace = () => ({
    serverOrigin: currentServerOrigin,
    siteId: auth.siteId,
    workspaceType: 'FACTORY' as const,
    workspaceId: auth.currentFactoryId,
  })

  // The records are read only once: later steps are reported anyway.
  uploads.refreshScope(workplace()).catch(tellFailure)

  const tasks = computed(() =>
    uploads.tasks.filter(
      task =>
        task.target_type === 'FACTORY_ORDER_ITEM' &&
        task.target_id === currentId.value &&
        task.workspace_id === auth.currentFactoryId &&
        (!isDelivered(task) || Date.parse(task.updated_at) >= read.value.at),
    ),
  )
  const cards = computed(() => inboundPhotoCards(read.value.images, tasks.value, taking.previews.addresses))

  async function loadImages(): Promise<void> {
    const at = Date.now()
    try {
      const images = await latest(() => getFactoryOrderItemImages(currentId.value))
      if (images) read.value = { images, at }
    } catch (error) {
      tellFailure(error)
    }
  }

  watch(
    currentId,
    () => {
      read.value = { images: [], at: Date.now() }
      void loadImages()
    },
    { immediate: true },
  )
  const arrived = computed(() => tasks.value.filter(isDelivered).map(task => task.photo_id))
  watch(
    () => arrived.value.join(),
    ids => ids && loadImages(),
  )

  const photographed = ({ item_code, factory_order_item_id }: FactoryHandoverItem): PhotographedGarment => ({
    item_code,
    owner: {
      ...workplace(),
      parentId: batch.factoryOrderId,
      targetType: 'FACTORY_ORDER_ITEM',
      targetId: factory_order_item_id,
      imageType: 'DEFECT',
    },
  })

  async function importPhoto(file: File): Promise<void> {
    if (!current.value) return
    await taking.save(photographed(current.value), async () => {
      const conversion = convertImageToJpeg(file, camera.settings.quality)
      const jpeg = await conversion.catch(error => Promise.reject(new Error(errorText(error, '图片导入失败'))))
      if (!jpeg.size || jpeg.size > largestPhoto) throw new Error('请选择 8 MB 以内的图片')
      return jpeg
    })
  }

  /** A photo that is still being saved counts, as clerks end the garment with the next key. */
  function finishCurrent(): void {
    if (!cards.value.length && !taking.busy) return
    const next = position.value < 0 ? undefined : batch.items[position.value + 1]
    if (!next) return close()
    choose(next.factory_order_item_id)
    ElMessage.success({ message: '已切换到下一件衣物', grouping: true })
  }

  return reactive({
    taking,
    current,
    choose,
    loading,
    cards,
    uploaded: computed(() => read.value.images.length),
    active: computed(() => tasks.value.filter(isOnItsWay).length),
    capturePhoto: () => (current.value ? taking.save(photographed(current.value), camera.takePicture) : undefined),
    importPhoto,
    /** The photo's card tells how it went. */
    retry: (photoId: string) => void uploads.uploadTask(photoId, true).catch(() => {}),
    finishCurrent,
  })
}
