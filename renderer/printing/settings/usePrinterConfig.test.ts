// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { defaultPrintConfig } from '../../../bridge/default-print-config'
import { useAuthStore } from '../../core/useAuthStore'
import { printScope } from '../printingClient'
import { testComputer } from '../testComputer'
import { usePrinterConfig } from './usePrinterConfig'
import { usePrintStore } from './usePrintStore'

const said = vi.hoisted((): string[] => [])
vi.mock('element-plus', () => {
  const say = (text: string) => void said.push(text)
  const ElMessage = ({ message }: { message: string }) => (say(message), { close() {} })
  return {
    ElMessage: Object.assign(ElMessage, { success: say, error: say }),
    ElMessageBox: { confirm: async () => 'confirm' },
  }
})

const damaged = () => Promise.reject(new Error('本地打印配置损坏'))

/** The form of store 1, where the user works and the printers are XP-58. A `slow` read waits for `answer`. */
async function openForm({ slow = false } = {}) {
  said.length = 0
  const { desktop } = testComputer()
  const read = desktop.readPrintConfig
  let answer = () => {}
  const answered = new Promise<void>(resolve => (answer = resolve))
  if (slow) desktop.readPrintConfig = scope => answered.then(() => read(scope))
  setActivePinia(createPinia())
  Object.assign(useAuthStore(), { siteId: 1, currentStoreId: 1 })
  const storeId = ref(0)
  const form = effectScope().run(() => usePrinterConfig(usePrintStore(() => storeId.value)))!
  if (!slow) await vi.waitFor(() => expect(form.config.receipt.deviceName).toBe('XP-58'))
  return { form, desktop, read, storeId, answer }
}

test('a store whose settings can’t be read doesn’t get the former store’s printers', async () => {
  const { form, desktop, read, storeId } = await openForm()
  desktop.readPrintConfig = damaged
  storeId.value = 2
  await vi.waitFor(() => expect(said).toEqual(['本地打印配置损坏']))
  expect(form.config).toEqual(defaultPrintConfig())

  desktop.readPrintConfig = read
  expect(await form.save()).toBe(true)
  expect(await read(printScope(1, 2))).toEqual(defaultPrintConfig())
})

test('late answers for the former store don’t reach the form', async () => {
  const { form, desktop, storeId, answer } = await openForm({ slow: true })
  const saving = form.save()
  desktop.readPrintConfig = async () => defaultPrintConfig()
  const write = vi.spyOn(desktop, 'savePrintConfig')
  storeId.value = 2
  await nextTick()
  answer()
  expect(await saving).toBe(false)
  expect([form.config, write.mock.calls, said]).toEqual([defaultPrintConfig(), [], []])
})

test('settings that were typed before the list of stores arrived are kept', async () => {
  const { form, storeId } = await openForm()
  form.config.receipt.copies = 5
  storeId.value = 1
  await nextTick()
  expect(form.config.receipt.copies).toBe(5)
})

test('a save that is answered after a change of the store doesn’t touch the new store’s form', async () => {
  const { form, storeId } = await openForm()
  form.config.receipt.copies = 5
  const saving = form.save()
  storeId.value = 2
  expect(await saving).toBe(true)
  expect(form.config.receipt.copies).not.toBe(5)
  expect(said).toEqual([])
})

test('nothing is saved before the form shows what is stored', async () => {
  const { form, desktop, answer } = await openForm({ slow: true })
  const write = vi.spyOn(desktop, 'savePrintConfig')
  expect(await form.save()).toBe(false)
  await form.testCurrent('receipt')
  expect(write).not.toHaveBeenCalled()
  answer()
  await vi.waitFor(() => expect(form.config.receipt.deviceName).toBe('XP-58'))
  expect(await form.save()).toBe(true)
  expect(said).toEqual(['当前门店的打印配置已保存到本机'])
})

test('if the defaults can’t be saved, the form shows the stored settings again', async () => {
  const { form, desktop } = await openForm()
  const save = vi.spyOn(desktop, 'savePrintConfig').mockRejectedValueOnce(new Error(''))
  await form.restoreDefaults()
  expect(said).toEqual(['打印配置保存失败：请检查客户端权限后重试'])
  expect(form.config.receipt.deviceName).toBe('XP-58')

  await form.restoreDefaults()
  expect(save).toHaveBeenCalledTimes(2)
  expect(form.config).toEqual(defaultPrintConfig())
})
