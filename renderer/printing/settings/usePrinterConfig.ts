import { ElMessage, type MessageHandler } from 'element-plus'
import { onScopeDispose, reactive, ref, watch } from 'vue'
import { defaultPrintConfig } from '../../../bridge/default-print-config'
import type { PrinterRole } from '../../../bridge/desktop-api'
import { confirmed } from '../../common/deeds/confirmThen'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'
import { printFailure } from '../printFailure'
import { readLocalPrintConfig, saveLocalPrintConfig, testLocalPrinter } from '../printingClient'
import type { PrintStore } from './usePrintStore'

/**
 * The form's settings, which belong to one store. With another store the form starts anew, and late answers for the
 * former one no longer reach it.
 */
export function usePrinterConfig(store: PrintStore) {
  const config = ref(defaultPrintConfig())
  const testing = ref(false)
  const { loading, latest, drop } = useLatest()

  async function loadConfig(): Promise<void> {
    try {
      const stored = await latest(() => readLocalPrintConfig(store.scope))
      if (stored) config.value = stored
    } catch (error) {
      ElMessage.error(errorText(error, '读取打印配置失败'))
    }
  }

  function openStore(): void {
    drop()
    config.value = defaultPrintConfig()
    if (store.hasStore && store.ensureScope()) void loadConfig()
  }
  watch(() => store.scope, openStore, { immediate: true })

  /** Nobody should save what they can't see: while the settings are being read, the form shows the defaults. */
  const mayWrite = () => store.ensureScope() && !loading.value

  let feedback: MessageHandler | undefined
  function showSaveFeedback(type: 'success' | 'error', message: string): void {
    feedback?.close()
    feedback = ElMessage({ type, message })
  }
  onScopeDispose(() => feedback?.close())

  async function save(): Promise<boolean> {
    if (!mayWrite()) return false
    const { scope } = store
    try {
      const stored = await saveLocalPrintConfig(scope, config.value)
      if (store.scope === scope) {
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
    const question = {
      title: '恢复默认设置',
      text: '将当前门店的三台打印机配置恢复为默认值，是否继续？',
      yes: '确认恢复',
    }
    const { scope } = store
    if (!(await confirmed(question)) || store.scope !== scope) return
    const before = config.value
    config.value = defaultPrintConfig()
    if (!(await save()) && store.scope === scope) config.value = before
  }

  /** Saves the settings as the form shows them, and prints a sample with them. */
  async function testCurrent(role: PrinterRole): Promise<void> {
    if (!mayWrite()) return
    const { scope } = store
    testing.value = true
    try {
      await saveLocalPrintConfig(scope, config.value)
      const result = await testLocalPrinter(scope, role)
      if (!result.success) throw new Error(printFailure(result))
      ElMessage.success('测试页已发送到打印机')
    } catch (error) {
      // Not `carryOut` or `awaitResult`: they would leave reminders, and a sample needs none.
      ElMessage.error(errorText(error, '测试打印失败'))
    } finally {
      testing.value = false
    }
  }

  return reactive({ config, testing, save, restoreDefaults, testCurrent })
}
