// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { useAuthStore } from '../../core/useAuthStore'
import { confirmed } from './confirmThen'

test('a question that is open when the login ends is answered with no', async () => {
  setActivePinia(createPinia())
  const auth = useAuthStore()
  auth.token = 'valid'
  const answer = confirmed({ title: '取消挂单', text: '确定取消吗？' })
  auth.clearSession()
  expect(await answer).toBe(false)
})

test('a question is answered with no when the address changes, unless it is about leaving', async () => {
  setActivePinia(createPinia())
  const answer = confirmed({ title: '订单可能已创建', text: '继续开单吗？' })
  const stays = vi.fn()
  void confirmed({ title: '离开当前页面', text: '确定离开吗？', aboutLeaving: true }).then(stays)
  dispatchEvent(new Event('hashchange'))
  expect(await answer).toBe(false)
  expect(stays).not.toHaveBeenCalled()
})
