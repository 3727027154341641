import { ElMessage } from 'element-plus'
import { reactive } from 'vue'
import { uploadPicture } from '../../api/pictures'
import { errorText } from '../values/errorText'
import { useLatest } from '../useLatest'

const MiB = 1024 * 1024

interface PictureUploadOptions {
  /** Puts the picture's address into the form. It is stored only when the form is saved. */
  onUploaded: (address: string) => void
  types?: string[]
  /** Shown for a file of another type, or above 5 MiB. */
  refusal?: string
  failure?: string
}

/** Uploads a picture as soon as it is chosen. An upload under way is dropped with its form, or by `drop`. */
export function usePictureUpload({
  onUploaded,
  types = ['image/jpeg', 'image/png', 'image/webp'],
  refusal = '请选择不超过 5MB 的 JPG、PNG 或 WebP 图片',
  failure = '图片上传失败',
}: PictureUploadOptions) {
  const { loading: uploading, latest, drop } = useLatest()

  async function choose(file: File | undefined): Promise<void> {
    if (!file) return
    if (!types.includes(file.type) || file.size > 5 * MiB) {
      ElMessage.warning({ message: refusal, grouping: true })
      return
    }
    try {
      const address = await latest(() => uploadPicture(file))
      if (address !== undefined) onUploaded(address)
    } catch (error) {
      ElMessage.error(errorText(error, failure))
    }
  }

  return reactive({ types, uploading, choose, drop })
}

export type PictureUpload = ReturnType<typeof usePictureUpload>
