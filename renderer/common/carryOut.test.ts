// @vitest-environment happy-dom
import { ElMessage } from 'element-plus'
import { expect, test } from 'vitest'
import { ApiError } from '../core/client'
import { carryOut } from './carryOut'

test('what a deed has left open is said until that deed is tried again', async () => {
  const said = () => [...document.querySelectorAll('.el-message__content')].map(({ textContent }) => textContent)
  const lost = () => Promise.reject(new ApiError('网络连接失败'))
  const passing = ElMessage.error('网络连接失败')
  await carryOut({ act: lost, failure: '保存失败' })
  await carryOut({ act: lost, failure: '收款失败' })
  passing.close()
  await carryOut({ act: lost, failure: '保存失败' })
  await expect.poll(said).toEqual(['网络连接失败', '网络连接失败'])

  await carryOut({ act: async () => {}, done: '已保存', failure: '保存失败' })
  await expect.poll(said).toEqual(['网络连接失败', '已保存'])
})
