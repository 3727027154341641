import { expect, test, vi } from 'vitest'
import { ApiError } from '../../core/client'
import { repeatableWrite } from './actOrFind'

const lost = () => Promise.reject(new ApiError('网络连接失败'))
const refuse = () => Promise.reject(new ApiError('该门店已与本工厂建立合作', 409, undefined, 200))

test('a refusal is final, unless a try before it got no answer: it may be about what that try has made', async () => {
  const write = repeatableWrite()
  const find = vi.fn<() => Promise<number | undefined>>(async () => 7)
  await expect(write(refuse, find)).rejects.toThrow('该门店已与本工厂建立合作')
  expect(find).not.toHaveBeenCalled()

  // Nothing is found yet: the request may still be on its way.
  find.mockResolvedValueOnce(undefined)
  await expect(write(lost, find)).rejects.toThrow('网络连接失败')
  expect(await write(refuse, find)).toBe(7)
})

test('a record that is found counts only if the try without an answer has sent the same content', async () => {
  const write = repeatableWrite()
  const find = async () => 7
  await expect(write(refuse, find, { plan: 1 })).rejects.toThrow('该门店已与本工厂建立合作')
  await expect(write(lost, async () => undefined, { plan: 2 })).rejects.toThrow('网络连接失败')
  await expect(write(refuse, find, { plan: 3 })).rejects.toThrow('该门店已与本工厂建立合作')
  expect(await write(refuse, find, { plan: 2 })).toBe(7)
})
