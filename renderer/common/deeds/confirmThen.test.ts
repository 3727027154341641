// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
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
