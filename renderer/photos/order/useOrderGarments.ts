import { whenever } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowReactive, watch } from 'vue'
import type { CameraPhotoTask } from '../../../bridge/desktop-api'
import { isUnfinished } from '../../../bridge/photo-tasks'
import { getOrderDetail, type LaundryOrder, type LaundryOrderItem } from '../../api/orders'
import type { GarmentImage } from '../../api/photos'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { photosOf } from '../garmentPhotos'
import { isDelivered } from '../upload/runCameraPhotoUpload'
import { usePhotoUploadStore } from '../upload/usePhotoUploadStore'

/** An order's garments with their photos: those that the back-end has, and those on their way there. */
export function useOrderGarments(orderId: number, firstItemId: number) {
  const auth = useAuthStore()
  const uploads = usePhotoUploadStore()
  const currentId = ref(0)
  /** Ids of images and photos that were deleted here. A late answer or upload doesn't bring them back. */
  const deleted = shallowReactive(new Set<number | string>())

  const loaded = useLoaded(async () => {
    if (!Number.isSafeInteger(orderId) || orderId <= 0) throw new Error('订单编号无效')
    const readAt = Date.now()
    const order = await getOrderDetail(orderId)
    if (!order.items.length) throw new Error('这笔订单没有可拍照的衣物')
    return { order, readAt }
  }, '订单衣物加载失败')

  const order = computed(() => loaded.data?.order)
  const oldPhotos = '照片刷新失败，请稍后重试'
  /** Lists the store's photos on this computer, also those for a former server, which otherwise aren't asked for. */
  const listPhotos = ({ store_id }: LaundryOrder) =>
    uploads.refreshScope({ siteId: auth.siteId, storeId: store_id }).catch(() => ElMessage.warning(oldPhotos))
  // Not awaited: the order is shown while the records are read.
  whenever(order, listPhotos, { once: true })
  const garments = computed(() => order.value?.items ?? [])
  const current = computed(() => garments.value.find(({ id }) => id === currentId.value))

  const imagesOf = (garment: LaundryOrderItem): GarmentImage[] =>
    photosOf(garment).filter(({ id, photo_id = '' }) => !deleted.has(id) && !deleted.has(photo_id))

  /**
   * Whether the photo's own record is shown. After its upload that is so until the order is read again, which then has
   * the picture.
   */
  const isOnItsWay = (task: CameraPhotoTask) =>
    !deleted.has(task.photo_id) &&
    (!isDelivered(task) || Date.parse(task.updated_at) >= (loaded.data?.readAt ?? Infinity))
  const tasks = computed(() =>
    uploads.tasks.filter(task => task.site_id === auth.siteId && task.order_id === orderId && isOnItsWay(task)),
  )
  const tasksOf = ({ id }: LaundryOrderItem) => tasks.value.filter(({ order_item_id }) => order_item_id === id)

  const hasPhotos = (garment: LaundryOrderItem) =>
    imagesOf(garment).length > 0 ||
    tasksOf(garment).some(({ status, resume_from }) => status !== 'failed' || resume_from !== null)

  const choose = (id: number) => void (currentId.value = id)

  function chooseFirst(): void {
    const next =
      garments.value.find(({ id }) => id === firstItemId) ??
      garments.value.find(garment => !imagesOf(garment).length) ??
      garments.value[0]
    choose(next?.id ?? 0)
  }
  // Chooses a garment as soon as there is one, whichever reading has brought it.
  watch(garments, () => current.value || chooseFirst(), { flush: 'sync' })

  const refresh = (warning = oldPhotos) => loaded.refresh(warning)
  const arrived = computed(() => tasks.value.filter(isDelivered).map(task => task.photo_id))
  watch(
    () => arrived.value.join(),
    ids => ids && refresh(),
  )

  return reactive({
    orderId,
    loaded,
    order,
    garments,
    current,
    tasks,
    images: computed(() => garments.value.flatMap(imagesOf)),
    otherPendingCount: computed(
      () =>
        uploads.tasks.filter(task => task.site_id === auth.siteId && task.order_id !== orderId && isUnfinished(task))
          .length,
    ),
    imagesOf,
    tasksOf,
    hasPhotos,
    choose,
    load: loaded.load,
    refresh,
    forget({ id, photo_id }: GarmentImage): void {
      deleted.add(id)
      if (photo_id) deleted.add(photo_id)
    },
  })
}

export type OrderGarments = ReturnType<typeof useOrderGarments>
