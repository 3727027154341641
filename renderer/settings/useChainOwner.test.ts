// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref, watch } from 'vue'
import { getCurrentUser } from '../api/account'
import type { UserInfo } from '../core/persistedAuth'
import { useAuthStore } from '../core/useAuthStore'
import { useChainOwner } from './useChainOwner'

vi.mock('../api/account', async actual => ({ ...(await actual<object>()), getCurrentUser: vi.fn() }))

test('only the answer for the current site decides who owns the chain, and it is read only when needed', async () => {
  const answers: ((user: UserInfo | Error) => void)[] = []
  vi.mocked(getCurrentUser).mockImplementation(
    () =>
      new Promise((resolve, reject) => answers.push(user => (user instanceof Error ? reject(user) : resolve(user)))),
  )
  setActivePinia(createPinia())
  const auth = useAuthStore()
  Object.assign(auth, { siteId: 102, capabilityVersion: 'CHAIN' })
  const matters = ref(false)
  const owner = useChainOwner(() => matters.value)
  expect(answers).toHaveLength(0)

  matters.value = true
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  auth.siteId = 104
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[0]?.({ is_admin: 1 } as UserInfo)
  await Promise.resolve()
  expect([owner.isOwner, owner.confirming]).toEqual([false, true])
  const states: unknown[] = []
  watch([() => owner.isOwner, () => owner.confirming], state => states.push(state))
  answers[1]?.({ is_admin: 1 } as UserInfo)
  // There is never a moment in which both are false: the owner would be told that they lack the permission.
  await vi.waitFor(() => expect(states).toEqual([[true, false]]))

  auth.siteId = 105
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  answers[2]?.(new Error(''))
  await vi.waitFor(() => expect(owner.failure).toBe('请检查网络连接'))
  expect(owner.isOwner).toBe(false)
})
