import { expect, test, vi } from 'vitest'
import { ApiError } from '../core/client'
import { carryOut } from './carryOut'
import { reminderLines } from './remind'

const told = vi.hoisted(() => [] as string[])
vi.mock('element-plus', () => ({ ElMessage: { success: (text: string) => told.push(text) } }))

test('a deed without an answer is named, not called a failure, until it is tried again', async () => {
  const said = () => reminderLines.value.map(({ text }) => text)
  const lost = (text: string) => () => Promise.reject(new ApiError(text))
  await carryOut({ act: lost('网络连接失败'), failure: '保存分类失败，请重试' })
  await carryOut({ act: lost(''), failure: '操作失败', name: '复制方案价格' })
  expect(said()).toEqual(['复制方案价格：没有收到答复，请核对后再试', '保存分类：网络连接失败'])

  await carryOut({ act: async () => {}, done: '已保存', failure: '保存分类失败，请重试' })
  expect([said(), told]).toEqual([['复制方案价格：没有收到答复，请核对后再试'], ['已保存']])
})
