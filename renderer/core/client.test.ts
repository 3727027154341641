import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'

interface Answer {
  status?: number
  type?: string
  body?: unknown
}

let answer: Answer = {}
let received: IncomingMessage
let whileAnswering = () => {}

/** Sends a file for longer than an ordinary request may take. */
async function sendSlowly(response: ServerResponse): Promise<void> {
  response.writeHead(200, { 'Content-Type': 'application/zip' })
  for (let part = 0; part < 8; part++) {
    response.write('part')
    await new Promise(resolve => setTimeout(resolve, 50))
  }
  response.end()
}

const server = createServer((request, response) => {
  received = request
  if (request.url?.includes('silent')) return
  if (request.url?.includes('driver')) return void sendSlowly(response)
  whileAnswering()
  const { status = 200, type = 'application/json', body } = answer
  response.writeHead(status, { 'Content-Type': type })
  response.end(typeof body === 'string' ? body : JSON.stringify(body))
})
await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
afterAll(() => server.close())

const stored = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
})
const { port } = server.address() as AddressInfo
const adminApiUrl = `http://127.0.0.1:${port}/adminapi`
vi.stubGlobal('buildSettings', { adminApiUrl })

const { client, get, isRefusal, onLoginRefused } = await import('./client')
const { persistAuth } = await import('./persistedAuth')
const loginRefused = vi.fn()
onLoginRefused(loginRefused)

const login = (token: string, siteId = 12) => persistAuth({ token, siteId, currentStoreId: 3, user: {}, site: null })

beforeEach(() => {
  login('present')
  whileAnswering = () => {}
  loginRefused.mockReset()
})

test('sends the stored login, and nothing of it when signed out', async () => {
  answer = { body: { code: 1, msg: '', data: { id: 7 } } }
  await expect(get('laundry/order', { keyword: '衬衫', store_id: undefined })).resolves.toEqual({ id: 7 })
  expect(received.url).toBe('/adminapi/laundry/order?keyword=%E8%A1%AC%E8%A1%AB')
  expect(received.headers).toMatchObject({ token: 'present', 'site-id': '12', lang: 'zh-cn' })

  login('', 0)
  await get('laundry/health')
  expect(received.headers).not.toHaveProperty('token')
  expect(received.headers).not.toHaveProperty('site-id')
})

const refusal = { code: 401, msg: '登录已过期', data: null }

test.each([
  { reply: { body: { code: 0, msg: '库存不足' } }, message: '库存不足', code: 0 },
  { reply: { body: { code: 422, msg: '' } }, message: '请求失败', code: 422 },
  { reply: { body: { code: '1', msg: '' } }, message: '请求失败', code: '1' },
  { reply: { type: 'text/html', body: '<html>' }, message: '请求失败', code: 0 },
  { reply: { body: refusal }, message: '登录已过期', code: 401, endsLogin: true },
  { reply: { status: 401, body: { msg: '请重新登录' } }, message: '请重新登录', code: 0, endsLogin: true },
  { reply: { status: 500, body: { code: 9, msg: '系统繁忙' } }, message: '系统繁忙', code: 9 },
  { reply: { status: 502, type: 'text/html', body: 'Bad Gateway' }, message: '服务器暂时无法处理请求（502）', code: 0 },
  { reply: { body: { code: 1, msg: '' } }, bytes: true, message: '文件下载失败', code: 1 },
  { reply: { body: '{"code"' }, bytes: true, message: '下载响应解析失败', code: 0 },
  { reply: { body: refusal }, bytes: true, message: '登录已过期', code: 401, endsLogin: true },
  {
    reply: { status: 500, body: { code: 9, msg: 'x' } },
    bytes: true,
    message: '服务器暂时无法处理请求（500）',
    code: 0,
  },
])('$reply, as bytes: $bytes, fails with $message', async ({ reply, bytes, message, code, endsLogin = false }) => {
  answer = reply
  const call = client.get('any', { responseType: bytes ? 'arraybuffer' : undefined })
  await expect(call).rejects.toMatchObject({ name: 'ApiError', message, code })
  expect(loginRefused).toHaveBeenCalledTimes(endsLogin ? 1 : 0)
  // Whoever is signed out that way isn't told that their deed may have been done.
  if (endsLogin) await expect(call.catch(isRefusal)).resolves.toBe(true)
})

test('a file arrives as its bytes', async () => {
  answer = { type: 'text/csv', body: 'a,b' }
  const { data } = await client.get('any', { responseType: 'arraybuffer' })
  expect(new TextDecoder().decode(data)).toBe('a,b')
})

test.each([
  { sent: 'former', now: 'next' },
  { sent: '', now: '' },
])('a refused request of login “$sent” doesn’t end login “$now”', async ({ sent, now }) => {
  answer = { body: refusal }
  login(sent)
  whileAnswering = () => login(now)
  await expect(get('any')).rejects.toThrow('登录已过期')
  expect(loginRefused).not.toHaveBeenCalled()
})

test('requests that are refused as the login ends fail once the screen is gone', async () => {
  answer = { body: refusal }
  let isScreenGone = false
  loginRefused.mockImplementation(async () => {
    login('')
    await new Promise(resolve => setTimeout(resolve, 100))
    isScreenGone = true
  })
  const calls = ['any', 'other'].map(path => get(path).catch(() => isScreenGone))
  expect(await Promise.all(calls)).toEqual([true, true])
})

test('says in Chinese that no answer came', async () => {
  await expect(client.get('silent', { timeout: 30 })).rejects.toMatchObject({
    name: 'ApiError',
    message: '网络连接超时，请稍后重试',
  })
  await expect(client.get('silent', { signal: AbortSignal.timeout(30) })).rejects.toMatchObject({
    name: 'ApiError',
    message: '请求已取消',
  })
  await expect(client.get('http://127.0.0.1:1/')).rejects.toMatchObject({ name: 'ApiError', message: '网络连接失败' })
})

test('a file may take longer than a request, as long as data arrives', async () => {
  vi.stubGlobal('buildSettings', { adminApiUrl, requestTimeout: '300' })
  vi.resetModules()
  const { download, get } = await import('./client')
  await expect(get('silent')).rejects.toThrow('网络连接超时')
  const file = await download('driver')
  expect([file.type, await file.text()]).toEqual(['application/zip', 'part'.repeat(8)])
})
