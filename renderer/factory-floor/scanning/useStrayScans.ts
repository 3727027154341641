import { useEventListener } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { charOf, scanRecognition } from '../../common/scannerGuard'

const openDialogs = () =>
  [...document.querySelectorAll('.el-overlay')].filter(overlay => overlay.checkVisibility()).length

/**
 * The scanner beeps wherever the cursor is. What it reads beside a field that takes codes is taken all the same, and
 * over an open question the worker is told that the garment wasn't.
 */
export function useStrayScans(take: (code: string) => void, { inDialog = false } = {}): void {
  const recognise = scanRecognition()
  let code = ''

  function press(event: KeyboardEvent): void {
    const { isFirst, endsCode } = recognise(event)
    if (isFirst) code = ''
    code += charOf(event)
    if (![event.key, event.code].includes('Enter') || !endsCode || !code) return
    const scanned = code
    code = ''
    if (event.target instanceof Element && event.target.closest('[data-takes-scans], textarea')) return
    if (openDialogs() > Number(inDialog))
      ElMessage.warning({ message: '刚才扫描的衣物未核验，请先关闭窗口再重新扫描', grouping: true })
    // What an input method still has to write would follow the cursor.
    else if (event.isComposing) event.target?.addEventListener('compositionend', () => take(scanned), { once: true })
    else take(scanned)
  }

  useEventListener(window, 'keydown', press, { capture: true })
}
