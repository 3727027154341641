import { ElMessage } from 'element-plus'
import { copyText } from '../common/copyText'

/** What can't be copied is shown, to be copied by hand. */
export async function copyPromotion(text: string, label: string): Promise<void> {
  try {
    await copyText(text)
    ElMessage.success(`${label}已复制`)
  } catch {
    ElMessage.info(`${label}：${text}`)
  }
}
