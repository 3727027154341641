// @vitest-environment happy-dom
import { ElMessage } from 'element-plus'
import { expect, test } from 'vitest'
import { ApiError } from '../core/client'
import { carryOut } from './carryOut'

test('what a deed has left open is said until that deed is tried again', async () => {
  const said = () => [...document.querySelectorAll('.el-message__content')].map(({ textContent }) => textContent)
  const lost = (text: string) => () => Promise.reject(new ApiError(text))
  await carryOut({ act: lost('网络连接失败'), failure: '保存失败' })
  // The same words that go by themselves don't take the reminder along.
  const passing = ElMessage.error('网络连接超时')
  await carryOut({ act: lost('网络连接超时'), failure: '收款失败' })
  await expect.poll(said).toEqual(['网络连接失败', '网络连接超时', '网络连接超时'])
  passing.close()

  await carryOut({ act: async () => {}, done: '已保存', failure: '保存失败' })
  await expect.poll(said).toEqual(['网络连接超时', '已保存'])
})
