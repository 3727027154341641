import { expect, test, vi } from 'vitest'
import { ApiError } from '../core/client'
import { sureWrite } from './sureWrite'

const lost = () => Promise.reject(new ApiError('网络连接失败'))
const refuse = () => Promise.reject(new ApiError('该门店已与本工厂建立合作', 409, undefined, 200))

test('a refusal stands; after a doubt it is looked into, since it may be about what was made', async () => {
  const write = sureWrite()
  const find = vi.fn<() => Promise<number | undefined>>(async () => 7)
  await expect(write(refuse, find)).rejects.toThrow('该门店已与本工厂建立合作')
  expect(find).not.toHaveBeenCalled()

  // Nothing yet: it may be on its way.
  find.mockResolvedValueOnce(undefined)
  await expect(write(lost, find)).rejects.toThrow('网络连接失败')
  expect(await write(refuse, find)).toBe(7)
})
