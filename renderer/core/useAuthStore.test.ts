// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { readPersistedAuth } from './persistedAuth'

interface Request {
  path: string
  answer: (data: unknown) => void
  fail: (message: string) => void
}

/** Every request stays open until the test answers it. */
const requests: Request[] = []
const send = vi.hoisted(() => vi.fn())
vi.mock('./client', async original => ({ ...(await original<object>()), get: send, post: send, put: send }))
send.mockImplementation(
  (path: string) =>
    new Promise((resolve, reject) => {
      requests.push({ path, answer: resolve, fail: message => reject(new ApiError(message)) })
    }),
)

const { ApiError } = await import('./client')
const { useAuthStore } = await import('./useAuthStore')
const { usePermissionStore } = await import('./usePermissionStore')

/** The oldest open request of that path. */
async function request(path: string): Promise<Request> {
  return vi.waitFor(
    () => {
      const index = requests.findIndex(open => open.path === path)
      if (index < 0) throw new Error(`no request ${path}, but ${requests.map(open => open.path)}`)
      return requests.splice(index, 1)[0]!
    },
    { interval: 1 },
  )
}
const answer = async (path: string, data: unknown) => (await request(path)).answer(data)

const reply = (token: string, site_id = 12) => ({
  token,
  site_id,
  site_info: { site_id, site_name: '澄岚总店' },
  userinfo: { uid: 1, username: 'lan', real_name: '兰兰' },
})
const store = (id: number, more = {}) => ({ id, store_name: `门店${id}`, status: 1, ...more })

async function answerWorkspace(kind = 'CHAIN', options: unknown = [store(3), store(4, { is_default: 1 })]) {
  await answer('auth/authmenu', [{ menu_key: 'laundry_order_list' }])
  await answer('laundry/site_capability', { package_type: kind })
  await answer(kind === 'FACTORY' ? 'laundry/factory/access' : 'laundry/store/access', options)
}

beforeEach(() => {
  localStorage.clear()
  requests.length = 0
  send.mockClear()
  setActivePinia(createPinia())
})

test('a login leads to the default store and survives a restart', async () => {
  const auth = useAuthStore()
  const login = auth.login('lan', 'secret')
  await answer('login/site', reply('a'))
  await answerWorkspace()
  await login
  expect(auth.workspaceContext).toEqual({ siteId: 12, packageType: 'CHAIN', workspaceType: 'STORE', workspaceId: 4 })
  auth.selectStore(3)

  setActivePinia(createPinia())
  const restarted = useAuthStore()
  expect(restarted).toMatchObject({ isAuthenticated: true, displayName: '兰兰', currentStoreId: 3 })
  const navigations = [1, 2].map(() => Promise.all([restarted.refreshPermissions(), restarted.initializeWorkspace()]))
  await answerWorkspace()
  await Promise.all(navigations)
  expect(restarted.currentStore?.id).toBe(3)
  expect(send).toHaveBeenCalledTimes(1 + 3 + 3)
})

test('the user stays in their store when the site or its stores can’t be read again', async () => {
  const auth = useAuthStore()
  const login = auth.login('lan', 'secret')
  await answer('login/site', reply('a'))
  await answerWorkspace()
  await login
  const reading = auth.refreshCapability()
  ;(await request('laundry/site_capability')).fail('网络连接失败')
  await expect(reading).rejects.toThrow('网络连接失败')
  const refreshing = auth.initializeWorkspace(true)
  await answer('laundry/site_capability', { package_type: 'CHAIN' })
  ;(await request('laundry/store/access')).fail('网络连接失败')
  await expect(refreshing).rejects.toThrow('网络连接失败')
  auth.selectStore(3)
  expect(auth).toMatchObject({ capabilityVersion: 'CHAIN', workspaceContext: { workspaceId: 3 } })
  expect(await auth.initializeWorkspace()).toMatchObject({ workspaceId: 3 })
})

test.each([
  { given: 'a disabled default', kind: 'SINGLE', options: [store(3), store(4, { is_default: 1, status: 0 })], id: 3 },
  { given: 'only a disabled store', kind: 'SINGLE', options: [store(3, { status: 0 })], id: 3 },
  { given: 'no store', kind: 'SINGLE', options: [], failure: '当前账号未分配可操作门店' },
  { given: 'a factory without status', kind: 'FACTORY', options: [{ id: 8 }], id: 8 },
  {
    given: 'only a disabled factory',
    kind: 'FACTORY',
    options: [store(8, { status: 0 })],
    failure: '当前账号未分配可操作工厂',
  },
])('$given: store or factory $id, $failure', async ({ kind, options, id, failure }) => {
  const auth = useAuthStore()
  const login = auth.login('lan', 'secret')
  await answer('login/site', reply('a'))
  void answerWorkspace(kind, options)
  if (failure) {
    await expect(login).rejects.toThrow(failure)
    expect(auth.isAuthenticated).toBe(false)
    expect(readPersistedAuth().token).toBe('')
  } else {
    await login
    expect(auth.workspaceContext?.workspaceId).toBe(id)
  }
})

test('without permissions the login still succeeds, and they are not asked for again until forced', async () => {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const login = auth.login('lan', 'secret')
  await answer('login/site', reply('a'))
  ;(await request('auth/authmenu')).fail('')
  await answer('laundry/site_capability', { package_type: 'SINGLE' })
  await answer('laundry/store/access', [store(3)])
  await login
  expect(permissions).toMatchObject({ loaded: true, keys: [], loadError: '权限加载失败，请刷新后重试' })
  expect(await auth.refreshPermissions()).toBe(false)
  const forced = auth.refreshPermissions(true)
  await answer('auth/authmenu', [{ menu_key: '', auth: ['a', '', 'b'], children: [{ menu_key: 'a' }] }])
  expect(await forced).toBe(true)
  expect(permissions.keys).toEqual(['a', 'b'])
})

test('an answer to a login that was cancelled changes nothing', async () => {
  const auth = useAuthStore()
  const login = auth.login('lan', 'secret')
  const late = await request('login/site')
  auth.clearSession()
  late.answer(reply('a'))
  await expect(login).rejects.toThrow('本次登录已取消')
  expect(auth.isAuthenticated).toBe(false)
  expect(readPersistedAuth().token).toBe('')
})

test('of two logins only the later one counts, and if it fails, nobody is signed in', async () => {
  const auth = useAuthStore()
  const first = auth.login('lan', 'secret')
  await answer('login/site', reply('a', 11))
  const lateMenus = await request('auth/authmenu')
  const second = auth.loginByMobile('13800000000', 'key', '1234')
  expect(auth.isAuthenticated).toBe(false)
  await answer('laundry/site_capability', { package_type: 'FACTORY' })
  await expect(first).rejects.toThrow('工作区加载已失效')
  lateMenus.answer([{ menu_key: 'old' }])
  await answer('laundry/pos/login/mobile', reply('b'))
  await answerWorkspace()
  await second
  expect(auth).toMatchObject({ token: 'b', siteId: 12, workspaceType: 'STORE' })
  expect(usePermissionStore().keys).toEqual(['laundry_order_list'])

  const third = auth.login('lan', 'forgotten')
  ;(await request('login/site')).fail('账号或密码错误')
  await expect(third).rejects.toThrow('账号或密码错误')
  expect(auth.isAuthenticated).toBe(false)
  expect(readPersistedAuth().token).toBe('')
})

test('what was requested for a former login is dropped when it ends', async () => {
  const auth = useAuthStore()
  const login = auth.login('lan', 'secret')
  await answer('login/site', reply('a'))
  await answerWorkspace()
  await login
  const runs = Promise.allSettled([auth.refreshSite(), auth.refreshStores(), auth.initializeWorkspace(true)])
  const logout = auth.logout()
  expect(readPersistedAuth().token).toBe('')
  ;(await request('auth/logout')).fail('网络连接失败')
  await expect(logout).rejects.toThrow('网络连接失败')
  await answer('auth/site', { site_id: 99 })
  await answer('laundry/store/access', [store(7)])
  await answer('laundry/site_capability', { package_type: 'FACTORY' })
  expect((await runs).map(run => run.status)).toEqual(['fulfilled', 'fulfilled', 'rejected'])
  expect(auth).toMatchObject({ siteId: 0, accessibleStores: [], capabilityVersion: null, workspaceContext: null })
  expect(localStorage.length).toBe(0)
})
