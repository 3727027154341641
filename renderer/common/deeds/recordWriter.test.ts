// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { ApiError } from '../../core/client'
import { recordWriter } from './recordWriter'

const lost = () => Promise.reject(new ApiError('网络连接失败'))
const refuse = () => Promise.reject(new ApiError('“加急”已存在，请使用其他名称', 400, undefined, 200))

test('an edit leaves what others have changed since the list was read', async () => {
  const edit = vi.fn(lost)
  const stored = new Map([[7, { name: '加急', price: '30.00', sort: 0 }]])
  const write = recordWriter(
    7,
    { name: '加急', price: '50.00', sort: 0 },
    { lock: 'extras', read: async () => stored, add: lost, edit },
  )
  const typed = { name: '加急', price: '50.00', sort: 2 }
  await expect(write(typed)).rejects.toThrow('网络连接失败')
  expect(edit).toHaveBeenCalledWith(7, { name: '加急', price: '30.00', sort: 2 })
  stored.set(7, { name: '加急', price: '30.00', sort: 2 })
  await write(typed)
})

test('after a try without an answer, a refusal counts as success if the record holds what was typed', async () => {
  const stored = new Map<number, { name: string; price: string }>()
  const add = vi.fn(lost).mockImplementationOnce(lost).mockImplementationOnce(refuse)
  const write = recordWriter(0, { name: '', price: '' }, { lock: 'extras', read: async () => stored, add, edit: lost })
  await expect(write({ name: '加急', price: '6' })).rejects.toThrow('网络连接失败')
  stored.set(8, { name: '加急', price: '6.00' })
  await write({ name: '加急', price: '6' })
  // The stored record has another price than what was typed, so the owner has to be told.
  await expect(write({ name: '加急', price: '8' })).rejects.toThrow()
})
