import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reminderLines } from '../common/reminders/remind'
import { awaitPrint, awaitResult } from './awaitPrint'

const shown = () => reminderLines.value.map(({ text }) => text)
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const printing = (seconds: number, complaint: string) =>
  new Promise<string>(resolve => setTimeout(resolve, seconds * 1000, complaint))
const unfinished = '订单 X9 打印尚未完成，纸张可能稍后打出，请先查看打印机，勿重复打印'

test('a print that ends in time is reported by its caller', async () => {
  const told = awaitPrint(printing(9, '缺纸'), '订单 X9')
  await vi.advanceTimersByTimeAsync(9000)
  expect(await told).toBe('缺纸')
  const result = { success: false, deviceName: 'XP-58', copies: 1, error: 'Invalid deviceName provided' }
  await expect(awaitResult(Promise.resolve(result), '订单 X9')).rejects.toThrow('找不到已选择的打印机')
  expect(shown()).toEqual([])
})

test.each([
  { end: '', late: [] },
  { end: '缺纸', late: ['缺纸（订单 X9）'] },
])('a slow one is spoken of until it ends with "$end"', async ({ end, late }) => {
  const told = awaitPrint(printing(60, end), '订单 X9')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await told).toBe('')
  expect(shown()).toEqual([unfinished])
  await vi.advanceTimersByTimeAsync(50_000)
  expect(shown()).toEqual(late)
})
