// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, type RouteMeta, type RouteRecordRaw } from 'vue-router'
import { ApiError } from './client'
import { persistAuth } from './persistedAuth'
import { routeGuard } from './routeGuard'
import { useAuthStore } from './useAuthStore'

const { get, messages } = vi.hoisted(() => ({ get: vi.fn(), messages: [] as string[] }))
vi.mock('./client', async original => ({ ...(await original<object>()), get }))
vi.mock('element-plus', () => {
  const show = (message: string) => {
    messages.push(message)
    return { close: () => messages.splice(messages.indexOf(message), 1) }
  }
  return { ElMessage: { warning: show, error: show } }
})

const screen = (path: string, name: string, meta: RouteMeta): RouteRecordRaw => ({ path, name, meta, component: {} })
const routes = [
  screen('/login', 'login', { public: true }),
  screen('/', 'home', { workspaceType: 'STORE' }),
  screen('/orders', 'orders', { workspaceType: 'STORE', posMenuPermission: 'nav', posPermissions: ['list', 'info'] }),
  screen('/factory', 'factory-home', { workspaceType: 'FACTORY', posPermissions: ['access'] }),
  screen('/factory/inbound', 'factory-inbound', {
    workspaceType: 'FACTORY',
    posPermissions: ['scan', 'complete'],
    posPermissionMode: 'all',
  }),
  { path: '/:unknown(.*)*', redirect: '/' },
]

function start(answers: { kind?: string; keys?: string[] }) {
  get.mockImplementation(async (path: string) => {
    if (path === 'auth/authmenu') return [{ menu_key: '', auth: answers.keys ?? [] }]
    if (path === 'laundry/site_capability') {
      if (!answers.kind) throw new Error('')
      return { package_type: answers.kind }
    }
    return [{ id: 3, status: 1 }]
  })
  const router = createRouter({ history: createMemoryHistory(), routes })
  router.beforeEach(routeGuard)
  return router
}

beforeEach(() => {
  messages.length = 0
  get.mockReset()
  persistAuth({ token: 'a', siteId: 12, currentStoreId: 0, user: {}, site: null })
  setActivePinia(createPinia())
})

const lacksRight = '暂无该功能权限'
const otherWorkspace = '当前账号不能访问该工作区'

test.each([
  { kind: 'CHAIN', keys: ['nav', 'info'], to: '/orders?tab=send', ends: '/orders?tab=send' },
  { kind: 'CHAIN', keys: ['info'], to: '/orders', ends: '/', says: [lacksRight] },
  { kind: 'CHAIN', keys: ['nav'], to: '/orders', ends: '/', says: [lacksRight] },
  { kind: 'SINGLE', to: '/login?redirect=/orders', ends: '/' },
  { kind: 'SINGLE', to: '/nowhere', ends: '/' },
  { kind: 'SINGLE', keys: ['access'], to: '/factory', ends: '/', says: [otherWorkspace] },
  { kind: 'FACTORY', keys: ['access'], to: '/', ends: '/factory' },
  { kind: 'FACTORY', keys: ['access'], to: '/orders', ends: '/factory', says: [otherWorkspace] },
  { kind: 'FACTORY', keys: ['access', 'scan', 'complete'], to: '/factory/inbound', ends: '/factory/inbound' },
  { kind: 'FACTORY', keys: ['access', 'scan'], to: '/factory/inbound', ends: '/factory', says: [lacksRight] },
  { kind: 'FACTORY', keys: [], to: '/factory/inbound', ends: '/factory', says: [lacksRight] },
])('$kind with $keys: $to ends on $ends, $says', async ({ to, ends, says = [], ...answers }) => {
  const router = start(answers)
  await router.push(to)
  expect(router.currentRoute.value.fullPath).toBe(ends)
  expect(messages).toEqual(says)
})

test('without a login, the wanted address is kept until the user has signed in', async () => {
  localStorage.clear()
  const router = start({})
  await router.push('/orders?order_no=A1')
  expect(router.currentRoute.value).toMatchObject({ name: 'login', query: { redirect: '/orders?order_no=A1' } })
})

test('if no workspace can be opened, the login ends and the reason is shown', async () => {
  const router = start({})
  await router.push('/orders')
  expect(router.currentRoute.value.fullPath).toBe('/login')
  expect(messages).toEqual(['工作区加载失败'])
  expect(useAuthStore().isAuthenticated).toBe(false)
})

test.each([
  { seconds: 50, ends: '/orders' },
  { seconds: 90, ends: '/login' },
])('a network that comes after $seconds s: the night before’s login ends on $ends', async ({ seconds, ends }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const router = start({ kind: 'CHAIN', keys: ['nav', 'info'] })
  const answer = get.getMockImplementation()!
  const isUp = Date.now() + seconds * 1000
  get.mockImplementation(async path => {
    if (Date.now() < isUp) throw new ApiError('网络连接失败')
    return answer(path)
  })
  const navigation = router.push('/orders')
  await vi.advanceTimersByTimeAsync(100_000)
  await navigation
  expect(router.currentRoute.value.path).toBe(ends)
})
