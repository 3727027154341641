import { ElMessage } from 'element-plus'
import { shallowRef } from 'vue'
import type { SystemPrinter } from '../../bridge/desktop-api'
import { errorText } from '../common/errorText'
import { useLatest } from '../common/useLatest'
import { listLocalPrinters } from './printing-client'

/** The printers of this computer, as of the last time that they could be read. */
export function useInstalledPrinters() {
  const printers = shallowRef<SystemPrinter[]>([])
  const { loading, latest } = useLatest()

  async function readPrinters(): Promise<void> {
    try {
      printers.value = (await latest(listLocalPrinters)) ?? printers.value
    } catch (error) {
      ElMessage.error(errorText(error, '读取系统打印机失败'))
    }
  }

  return { printers, loading, readPrinters }
}
