// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { ApiError } from '../../core/client'
import { carryOut } from './carryOut'
import { reminderLines } from '../reminders/remind'

const told = vi.hoisted(() => [] as string[])
vi.mock('element-plus', () => {
  const tell = (text: string) => told.push(text)
  return { ElMessage: { success: tell, error: tell } }
})

test('a deed without an answer is reported under its name, and not as failed, until it is tried again', async () => {
  const said = () => reminderLines.value.map(({ text }) => text)
  const lost = (text: string) => () => Promise.reject(new ApiError(text))
  const saving = { failure: '保存分类失败，请重试', name: '保存分类' }
  await carryOut({ ...saving, act: lost('网络连接失败') })
  await carryOut({ act: lost(''), failure: '操作失败', name: '复制方案价格' })
  expect(said()).toEqual(['复制方案价格：没有收到答复，请核对后再试', '保存分类：网络连接失败'])

  await carryOut({ ...saving, act: async () => {}, done: '已保存' })
  expect([said(), told]).toEqual([['复制方案价格：没有收到答复，请核对后再试'], ['已保存']])
})

test('a refusal becomes a reminder if the user has left the dialog or screen, until the next try', async () => {
  told.length = 0
  const said = () => reminderLines.value.map(({ text }) => text).filter(text => text.startsWith('保存员工'))
  const refuse =
    (meanwhile = () => {}) =>
    async () => {
      meanwhile()
      throw new ApiError('手机号已存在', 400, { code: 400 })
    }
  const saving = { failure: '保存员工失败', name: '保存员工' }
  await carryOut({ ...saving, act: refuse() })
  expect([told, said()]).toEqual([['手机号已存在'], []])
  document.body.innerHTML = '<div class="el-overlay"></div>'
  await carryOut({ ...saving, act: refuse(() => document.body.replaceChildren()) })
  expect(said()).toEqual(['保存员工：手机号已存在'])
  await carryOut({ ...saving, act: refuse() })
  expect(said()).toEqual([])
  await carryOut({ ...saving, act: refuse(() => (location.hash = '#/orders')) })
  expect(said()).toEqual(['保存员工：手机号已存在'])
})

test('a success names its record if the user has opened another dialog meanwhile', async () => {
  told.length = 0
  const open = () => (document.body.innerHTML = '<div class="el-overlay"></div>')
  const complete = (meanwhile: () => unknown, done: string | (() => string) = '已完成') =>
    carryOut({ act: async () => void meanwhile(), done, failure: '完成失败', name: '完成订单 A7', number: 'A7' })
  open()
  await complete(() => {})
  await complete(open)
  await complete(open, () => '已取走 2 件')
  await complete(open, 'A7 已完成')
  await complete(() => document.body.replaceChildren())
  expect(told).toEqual(['已完成', '完成订单 A7：已完成', '完成订单 A7：已取走 2 件', 'A7 已完成', '已完成'])
})

test('a refusal doesn’t end the doubt about the try before, which got no answer', async () => {
  const reload = vi.fn()
  const removing = { failure: '删除失败', name: '删除“衣架”', reload }
  const lose = () => Promise.reject(new ApiError('网络连接失败'))
  const refuse = () => Promise.reject(new ApiError('商品不存在', 400, { code: 400 }))
  await carryOut({ ...removing, act: refuse })
  expect(reload).not.toHaveBeenCalled()
  await carryOut({ ...removing, act: lose })
  // The user has read the reminder, and closes it.
  reminderLines.value[0]?.close()
  await carryOut({ ...removing, act: refuse })
  expect(reload).toHaveBeenCalledTimes(2)

  await carryOut({ ...removing, act: lose })
  location.hash = '#/stock'
  await carryOut({ ...removing, act: () => refuse().finally(() => (location.hash = '#/login')) })
  expect(reminderLines.value[0]?.text).toBe('删除“衣架”：商品不存在；上次没有收到答复，请核对后再试')
})
