import { ElMessage } from 'element-plus'
import { computed, ref, watch } from 'vue'
import { settings } from '../core/settings'
import { useAuthStore } from '../core/useAuthStore'
import { useLoaded } from '../common/useLoaded'
import { isPrintBridgeReady, listLocalPrinters } from './printingClient'

export interface FactoryPrinterChoice {
  handover: string
  workOrder: string
  label: string
}

const noPrinters = (): FactoryPrinterChoice => ({ handover: '', workOrder: '', label: '' })

/** Which of this computer's printers each factory uses. The choices stay on the computer, one entry a factory. */
export function useFactoryPrinters() {
  const auth = useAuthStore()
  const hasFactory = computed(() => auth.siteId > 0 && auth.currentFactoryId > 0)
  const key = computed(() => `laundry-factory-printers:${settings.adminApiUrl}:${auth.siteId}:${auth.currentFactoryId}`)

  const choice = ref(noPrinters())
  const printers = useLoaded(listLocalPrinters, '读取系统打印机失败')

  function refreshPrinters(): void {
    if (isPrintBridgeReady()) void printers.refresh()
  }

  watch(
    key,
    () => {
      choice.value = hasFactory.value ? readChoice(key.value) : noPrinters()
      if (hasFactory.value) refreshPrinters()
    },
    { immediate: true },
  )

  async function save(): Promise<void> {
    if (!hasFactory.value) {
      ElMessage.warning('请先选择工厂')
      return
    }
    try {
      localStorage.setItem(key.value, JSON.stringify(choice.value))
      ElMessage.success('当前工厂的打印机配置已保存到本机')
    } catch {
      ElMessage.error('本机打印机配置保存失败')
    }
  }

  return { choice, printers, refreshPrinters, save }
}

/** An entry that can't be read counts as none; the next save replaces it. */
function readChoice(key: string): FactoryPrinterChoice {
  try {
    const saved: Partial<Record<string, unknown>> = JSON.parse(localStorage.getItem(key) ?? '{}')
    const name = (role: keyof FactoryPrinterChoice) => String(saved[role] || '')
    return { handover: name('handover'), workOrder: name('workOrder'), label: name('label') }
  } catch {
    return noPrinters()
  }
}
