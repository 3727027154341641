import { ElMessage, type MessageHandler } from 'element-plus'
import { onScopeDispose, ref, watch } from 'vue'
import { defaultPrintConfig } from '../../../bridge/default-print-config'
import type { PrinterRole, PrintScope } from '../../../bridge/desktop-api'
import { confirmed } from '../../common/confirmThen'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'
import { readLocalPrintConfig, saveLocalPrintConfig, testLocalPrinter } from '../printing-client'
import type { PrintStore } from './usePrintStore'

/**
 * The form's settings. They belong to one store: with another one the form starts anew, and whatever is still
 * answered for the former store no longer reaches it.
 */
export function usePrinterConfig({ scope, hasStore, ensureScope }: PrintStore) {
  const config = ref(defaultPrintConfig())
  const testing = ref(false)
  const { loading, latest, drop } = useLatest()
  let reading = Promise.resolve(true)

  /** True when the form shows what is stored. */
  async function loadConfig(): Promise<boolean> {
    try {
      const stored = await latest(() => readLocalPrintConfig(scope.value))
      if (stored) config.value = stored
      return !!stored
    } catch (error) {
      ElMessage.error(errorText(error, '读取打印配置失败'))
      return false
    }
  }

  function openStore(): void {
    drop()
    config.value = defaultPrintConfig()
    if (hasStore.value && ensureScope()) reading = loadConfig()
  }
  watch(scope, openStore, { immediate: true })

  /** The store to write for. None while the form doesn't show its settings yet: nobody saves what they can't see. */
  async function storeToWrite(): Promise<PrintScope | null> {
    if (!ensureScope()) return null
    const asked = scope.value
    const isShown = !loading.value || (await reading)
    return isShown && scope.value === asked ? asked : null
  }

  let feedback: MessageHandler | undefined
  function showSaveFeedback(type: 'success' | 'error', message: string): void {
    feedback?.close()
    feedback = ElMessage({ type, message })
  }
  onScopeDispose(() => feedback?.close())

  async function save(): Promise<boolean> {
    const store = await storeToWrite()
    if (!store) return false
    try {
      const stored = await saveLocalPrintConfig(store, config.value)
      if (scope.value === store) {
        config.value = stored
        showSaveFeedback('success', '当前门店的打印配置已保存到本机')
      }
      return true
    } catch (error) {
      showSaveFeedback('error', `打印配置保存失败：${errorText(error, '请检查客户端权限后重试')}`)
      return false
    }
  }

  async function restoreDefaults(): Promise<void> {
    const question = { title: '恢复默认设置', text: '将当前门店的三台打印机配置恢复为默认值，是否继续？' }
    const store = scope.value
    if (!(await confirmed(question))) return
    if (loading.value) await reading
    if (scope.value !== store) return
    const before = config.value
    config.value = defaultPrintConfig()
    if (!(await save()) && scope.value === store) config.value = before
  }

  /** Prints a sample with the settings as the form shows them, which are saved for it. */
  async function testCurrent(role: PrinterRole): Promise<void> {
    testing.value = true
    try {
      const store = await storeToWrite()
      if (!store) return
      await saveLocalPrintConfig(store, config.value)
      const { success, error } = await testLocalPrinter(store, role)
      if (success) ElMessage.success('测试页已发送到打印机')
      else ElMessage.error(error || '测试打印失败')
    } catch (error) {
      ElMessage.error(errorText(error, '测试打印失败'))
    } finally {
      testing.value = false
    }
  }

  return { config, testing, save, restoreDefaults, testCurrent }
}
