import { ElMessage } from 'element-plus'
import { uploadStoreLogo } from '../../api/stores'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'

const MiB = 1024 * 1024

/** The picture is uploaded at once; the store has it only with the next save. */
export function useLogoUpload(form: { logo: string }) {
  const { loading: uploading, latest, drop: dropUpload } = useLatest()

  async function onLogoSelected(file: File | undefined): Promise<void> {
    if (!file) return
    if (!['image/jpeg', 'image/png'].includes(file.type) || file.size > 5 * MiB) {
      ElMessage.warning('请选择不超过 5MB 的 JPG 或 PNG 图片')
      return
    }
    try {
      const logo = await latest(() => uploadStoreLogo(file))
      if (logo === undefined) return
      form.logo = logo
      ElMessage.success('图片已上传，请保存设置')
    } catch (error) {
      ElMessage.error(errorText(error, '图片上传失败'))
    }
  }

  return { uploading, onLogoSelected, dropUpload }
}
