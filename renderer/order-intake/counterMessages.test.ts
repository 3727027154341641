import { expect, test, vi } from 'vitest'
import { useCounterMessages } from './counterMessages'
import { printWarning } from './printWarning'

const shown = vi.hoisted(() => new Map<object, string>())
vi.mock('element-plus', () => ({
  ElMessage({ message, onClose }: { message: string; onClose?: () => void }) {
    const toast = {
      close() {
        shown.delete(toast)
        onClose?.()
      },
    }
    shown.set(toast, message)
    return toast
  },
}))

test('there is one hint and one success at a time, beside the other messages', () => {
  const { showWarning, showInfo, tell } = useCounterMessages()
  tell('success', '已添加衬衫')
  tell('success', '已添加大衣')
  expect([...shown.values()]).toEqual(['已添加大衣'])
  shown.clear()
  tell('error', '开单失败')
  showWarning('请先添加衣物')
  showWarning('请先添加衣物')
  expect([...shown.values()]).toEqual(['开单失败', '请先添加衣物'])
  showInfo('当前无优惠')
  expect([...shown.values()]).toEqual(['开单失败', '当前无优惠'])
  ;[...shown.keys()].forEach(toast => (toast as { close(): void }).close())
  showInfo('当前无优惠')
  expect([...shown.values()]).toEqual(['当前无优惠'])
})

const skipped = (message: string) => ({ attempted: false, success: true, message })

test.each([
  { outcomes: [{ attempted: true, success: true, message: '打印成功' }, skipped('打印机已停用')], text: '' },
  {
    outcomes: [skipped('尚未配置打印机'), skipped('系统中未检测到已配置打印机')],
    text: '订单已创建；系统未检测到已配置打印机，自动打印已跳过（订单 X9）',
  },
  { outcomes: [skipped('尚未配置打印机')], text: '订单已创建；部分自动打印已跳过，请先在打印设置中选择打印机' },
])('after printing: $text', async ({ outcomes, text }) => {
  expect(await printWarning(async () => outcomes, '订单 X9')).toBe(text)
})

test('the clerk is told if printing can’t start', async () => {
  const warning = await printWarning(() => Promise.reject(new Error()), '订单 X9')
  expect(warning).toBe('订单已创建，但未能执行自动打印：打印配置不可用（订单 X9）')
})
