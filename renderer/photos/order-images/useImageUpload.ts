import { createEventHook, useFileDialog } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { shallowReactive } from 'vue'
import { getOrderDetail, type LaundryOrderItem } from '../../api/orders'
import { addOrderItemImage, uploadOrderImage } from '../../api/photos'
import { actOrFind } from '../../common/deeds/actOrFind'
import { errorText } from '../../common/values/errorText'
import { forget, remind, sayAfterRestart } from '../../common/reminders/remind'
import { photosOf } from '../garmentPhotos'
import { typeOfNextPhoto, type OrderImageRecord } from './imageRecords'

const largest = 8 * 1024 * 1024

/** Ids of the garments whose pictures are being uploaded, also after the user has left the screen. */
const uploading = shallowReactive(new Set<number>())
const ended = createEventHook<void>()

/** Puts pictures on garments. Each upload keeps its own garment, whatever is chosen while it runs. */
export function useImageUpload(reload: () => Promise<void>) {
  ended.on(reload)
  const { open, onChange } = useFileDialog({ accept: 'image/jpeg,image/png,image/webp', multiple: false, reset: true })
  let target: { record: OrderImageRecord; item: LaundryOrderItem } | undefined

  function chooseUpload(record: OrderImageRecord, item = record.item): void {
    target = { record, item }
    open()
  }

  async function uploadSelected(file: File, record: OrderImageRecord, item: LaundryOrderItem): Promise<void> {
    if (file.size > largest) {
      ElMessage.warning('图片不能超过 8MB')
      return
    }
    uploading.add(item.id)
    // The reminder names the garment: on a slow connection the clerk is at another order when the upload fails.
    const number = item.item_code
    const deed = `衣物 ${number} 影像上传`
    forget(deed)
    const answered = sayAfterRestart(`${deed}：没有收到答复，请核对后再试`, { type: 'error', about: deed, number })
    try {
      const { att_id } = await uploadOrderImage(file)
      if (!att_id) throw new Error('图片上传成功，但未生成素材记录')
      await actOrFind(
        () => addOrderItemImage(item.id, att_id, typeOfNextPhoto(record)),
        async () => {
          const { items } = await getOrderDetail(record.order.id)
          return items.flatMap(photosOf).find(image => image.att_id === Number(att_id))
        },
      )
      ElMessage.success('衣物影像上传成功')
    } catch (error) {
      remind(`${deed}：${errorText(error, '衣物影像上传失败')}`, { type: 'error', about: deed, number })
    } finally {
      answered()
    }
    await ended.trigger()
    uploading.delete(item.id)
  }

  onChange(files => {
    const file = files?.[0]
    if (file && target) void uploadSelected(file, target.record, target.item)
  })

  return { uploading, chooseUpload }
}
