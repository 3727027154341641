import { ElMessage, type MessageHandler } from 'element-plus'
import { computed, h, onScopeDispose, reactive, watch } from 'vue'
import type { CameraPhotoTask } from '../../../bridge/desktop-api'
import { getOrderDetail, type LaundryOrderItem } from '../../api/orders'
import { deleteOrderItemImage, type GarmentImage } from '../../api/photos'
import { actOrFind } from '../../common/deeds/actOrFind'
import { confirmThen } from '../../common/deeds/confirmThen'
import { errorText } from '../../common/values/errorText'
import { resolveImageUrl } from '../../core/resolveImageUrl'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { convertImageToJpeg, largestPhoto, photoFileTypes } from '../camera/photoJpeg'
import type { Camera } from '../camera/useCamera'
import { currentServerOrigin, isOfThisServer } from '../upload/photoScopes'
import { usePhotoUploadStore } from '../upload/usePhotoUploadStore'
import { usePhotoTaking, type PhotographedGarment } from '../workbench/usePhotoTaking'
import { newestFirst, notAmong, photoCards, takenAt, taskStats, taskTakenAt } from './orderPhotoCards'
import type { OrderGarments } from './useOrderGarments'

/** What is done with the current garment's photos. */
export function useOrderPhotos(garments: OrderGarments, camera: Camera) {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const uploads = usePhotoUploadStore()
  const texts = {
    saved: '照片已安全保存到本机，正在后台上传',
    failure: '照片本地保存失败',
    outsideDesktop: '照片保护仅在桌面客户端中可用，请在桌面客户端中拍照',
  }
  const taking = usePhotoTaking(texts, () => garments.current?.id ?? 0)

  const canDelete = computed(() => permissions.hasPermission('laundry_order_item_image_delete'))
  const images = computed(() => (garments.current ? newestFirst(garments.imagesOf(garments.current)) : []))
  const tasks = computed(() => (garments.current ? garments.tasksOf(garments.current) : []))
  const cards = computed(() => photoCards(images.value, tasks.value, taking.previews.addresses))
  const lastPhoto = computed(() => images.value[0])

  watch(tasks, waiting => waiting.forEach(taking.previews.read), { immediate: true })

  /** The garment that gets the next photo, and its order. */
  function photographed(): PhotographedGarment | undefined {
    const { order, current } = garments
    if (!order || !current) return undefined
    return {
      item_code: current.item_code,
      owner: {
        serverOrigin: currentServerOrigin,
        siteId: auth.siteId,
        workspaceType: 'STORE',
        workspaceId: order.store_id,
        parentId: order.id,
        targetType: 'ORDER_ITEM',
        targetId: current.id,
        imageType: 'RECEIVE',
      },
    }
  }

  async function capturePhoto(): Promise<void> {
    const garment = photographed()
    if (garment && camera.ready) await taking.save(garment, camera.takePicture)
  }

  /** Takes another photo. The earlier one stays until somebody deletes it. */
  const retakeLast = () => (canDelete.value && lastPhoto.value ? capturePhoto() : undefined)

  async function importPhoto(file: File): Promise<void> {
    const garment = photographed()
    if (!garment) return
    if (!photoFileTypes.includes(file.type) || file.size > largestPhoto) {
      ElMessage.warning('请选择 8 MB 以内的 JPG、PNG 或 WebP 图片')
      return
    }
    await taking.save(garment, async () => {
      const jpeg = await convertImageToJpeg(file, camera.settings.quality)
      if (jpeg.size > largestPhoto) throw new Error('转换后的 JPEG 超过 8 MB，请降低图片尺寸后重试')
      return jpeg
    })
  }

  async function retryPhoto(photoId: string): Promise<void> {
    if (!navigator.onLine) {
      ElMessage.warning('当前网络不可用，照片仍保存在本机')
      return
    }
    try {
      const task = await uploads.uploadTask(photoId, true)
      if (task?.status === 'failed') throw new Error(task.last_error_message ?? '')
    } catch (error) {
      ElMessage.error(errorText(error, '照片重试失败'))
    }
  }

  /**
   * Whether a photo on its way speaks against deleting the last shown one. It may be a newer photo: then the shown one
   * isn't the one that the clerk means. Or it is the shown one itself, whose confirmation got no answer: the next try
   * would add it to the garment again.
   */
  const isComing = (task: CameraPhotoTask, last: GarmentImage) =>
    !task.server_image_id &&
    isOfThisServer(task) &&
    (task.status !== 'failed' || task.resume_from !== null) &&
    (task.photo_id === last.photo_id || taskTakenAt(task) >= takenAt(last))

  /** A photo of the garment has arrived since the order was last read, so the last shown one may not be the newest. */
  const isOutOfDate = () => notAmong(images.value, tasks.value).some(task => task.server_image_id)

  async function deleteLast(): Promise<void> {
    const { current } = garments
    const image = lastPhoto.value
    if (!canDelete.value || !current || !image || taking.busy) return
    const coming = tasks.value.filter(task => isComing(task, image))
    if (coming.length || isOutOfDate()) {
      ElMessage.warning({ message: '最新一张照片尚未上传完成，请稍后再删除', grouping: true })
      for (const { photo_id } of coming) void uploads.uploadTask(photo_id, true).catch(() => {})
      // After an upload the order is read again by itself, but that may have failed.
      if (!garments.loaded.loading) void garments.refresh()
      return
    }
    await askAndDelete(current, image)
  }

  async function askAndDelete(garment: LaundryOrderItem, image: GarmentImage): Promise<void> {
    const look = { display: 'block', width: '100%', maxHeight: '40vh', marginTop: '12px', objectFit: 'contain' }
    const picture = h('img', { src: resolveImageUrl(image.image_url), alt: '将删除的照片', style: look })
    await confirmThen({
      title: '删除照片',
      text: h('div', ['确认删除当前衣物的上一张照片？', picture]),
      danger: true,
      yes: '删除',
      act: () =>
        taking.whileDeleting(async () => {
          await actOrFind(
            () => deleteOrderItemImage(garment.id, image.id),
            async () => {
              const { items } = await getOrderDetail(garments.orderId)
              return items.some(item => item.images?.some(({ id }) => id === image.id)) ? undefined : null
            },
          )
          garments.forget(image)
        }),
      done: '照片已从当前衣物移除',
      failure: '照片删除失败',
      name: '照片删除',
      reload: () => garments.refresh('照片已移除，但列表刷新失败，请稍后重新打开订单核对'),
    })
  }

  let completion: MessageHandler | undefined

  /** Shows one such message at a time and drops the others. The garment changes in any case. */
  function showCompletionMessage(message: string): void {
    completion ??= ElMessage.success({ message, onClose: () => (completion = undefined) })
  }
  onScopeDispose(() => completion?.close())

  /**
   * A photo that is still being saved counts. Clerks end the garment with the next key, and if that did nothing, the next
   * garment's photo would go to this one. A photo that is being deleted doesn't count.
   */
  function finishCurrent(): void {
    const { current } = garments
    if (!current) return
    const isSaving = taking.underWay.has(current.id)
    const isDeleting = taking.busy && !isSaving
    const left = cards.value.length - (isDeleting ? 1 : 0)
    if (!isSaving && left < 1) {
      ElMessage.warning('请先为当前衣物拍摄或上传照片')
      return
    }
    const next = garments.garments.find(
      garment => garment.id !== current.id && !taking.underWay.has(garment.id) && !garments.hasPhotos(garment),
    )
    if (next) garments.choose(next.id)
    showCompletionMessage(next ? `已切换到 ${next.service_name}` : '本单衣物均已有留证照片')
  }

  return reactive({
    taking,
    canDelete,
    cards,
    lastPhoto,
    stats: computed(() => taskStats(images.value, tasks.value)),
    orderStats: computed(() => taskStats(garments.images, garments.tasks)),
    capturePhoto,
    retakeLast,
    importPhoto,
    retryPhoto,
    retryFirstFailed(): void {
      const failed = tasks.value.find(({ status }) => status === 'failed')
      if (failed) void retryPhoto(failed.photo_id)
    },
    deleteLast,
    finishCurrent,
  })
}

export type OrderPhotos = ReturnType<typeof useOrderPhotos>
