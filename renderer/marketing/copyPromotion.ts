import { ElMessage } from 'element-plus'
import { copyText } from '../common/copyText'

/** Copies a text. If that fails, the text is shown until the user closes it, to be copied by hand. */
export async function copyPromotion(text: string, label: string): Promise<void> {
  try {
    await copyText(text)
    ElMessage.success(`${label}已复制`)
  } catch {
    ElMessage.info({ message: `${label}：${text}`, duration: 0, showClose: true, grouping: true })
  }
}
