import { ElMessage } from 'element-plus'
import { copyText } from '../common/copyText'

/** What can't be copied is shown, for as long as it takes to copy it by hand. */
export async function copyPromotion(text: string, label: string): Promise<void> {
  try {
    await copyText(text)
    ElMessage.success(`${label}已复制`)
  } catch {
    ElMessage.info({ message: `${label}：${text}`, duration: 0, showClose: true, grouping: true })
  }
}
