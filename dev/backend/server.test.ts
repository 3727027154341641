import { afterAll, beforeAll, expect, test } from 'vitest'
import { garmentQrPayload } from '../../main/printing/garment-qr'
import type { LoginResult } from '../../renderer/api/account'
import type { PrintDataEnvelope, PrintLogRecord } from '../../renderer/api/printing'
import type { ApiEnvelope, PageResult } from '../../renderer/core/client'
import { everybodysPassword } from './accounts/accounts'
import type { Misbehaviour } from './misbehaviour'
import type { Garment, Order } from './orders/orders'
import { type Backend, startBackend } from './server'

let backend: Backend
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
})
afterAll(() => backend.stop())

const call = (path: string, headers: Record<string, string> = {}, method = 'GET', body?: object) =>
  fetch(backend.address + path, {
    method,
    headers: { 'content-type': 'application/json', ...headers },
    body: body && JSON.stringify(body),
  })

async function login(username: string): Promise<Record<string, string>> {
  const { token, site_id } = await dataOf<LoginResult>(
    call(`login/site?username=${username}&password=${everybodysPassword}`),
  )
  return { token, 'site-id': String(site_id) }
}

const dataOf = async <T>(reply: Promise<Response>) => ((await (await reply).json()) as ApiEnvelope<T>).data

test.each<{ who: string; as: string; headers: Record<string, string>; code: number }>([
  { who: 'nobody', as: '', headers: {}, code: 401 },
  { who: 'a forged login', as: '', headers: { token: 'forged', 'site-id': '102' }, code: 401 },
  { who: 'the owner under another site', as: 'chain-owner', headers: { 'site-id': '101' }, code: 403 },
  { who: 'a user without the key', as: 'no-rights', headers: {}, code: 403 },
  { who: 'a clerk with the key, from another store', as: 'chain-clerk', headers: {}, code: 403 },
  { who: 'the store’s manager', as: 'chain-manager', headers: {}, code: 1 },
])('$who asks for a store’s record: $code', async ({ as, headers, code }) => {
  const reply = await call('laundry/store/22', { ...(as && (await login(as))), ...headers })
  expect(await reply.json()).toMatchObject({ code })
})

test('a login ends for good with logout and with a new password', async () => {
  const [first, second] = [await login('factory-worker'), await login('factory-worker')]
  await call('auth/logout', first, 'PUT')
  expect(await (await call('auth/get', first)).json()).toMatchObject({ code: 401 })

  const edit = { real_name: '吴秀兰', head_img: '', password: 'Neu-2027', original_password: everybodysPassword }
  await call('auth/edit', second, 'PUT', edit)
  expect(await (await call('auth/get', second)).json()).toMatchObject({ code: 401 })
})

test('the print log brings back the one garment whose label it records', async () => {
  const headers = await login('chain-clerk')
  const items = ['LI9A1', 'LI9A2'].map((item_code, at) => ({ id: 9_000_001 + at, item_code }) as Garment)
  backend.state.orders.push({ id: 9_000_001, store_id: 21, order_no: 'YZ-9', items } as Order)
  const report = { order_id: 9_000_001, order_item_id: 9_000_002, template_code: 'WASH_LABEL', status: 'FAILED' }
  await call('laundry/print/log', headers, 'POST', report)

  const log = await dataOf<PageResult<PrintLogRecord>>(call('laundry/print/log?store_id=21&status=FAILED', headers))
  expect(log.data[0]).toMatchObject({ order_no: 'YZ-9', item_code: 'LI9A2' })
  const { documents } = await dataOf<PrintDataEnvelope>(
    call(`laundry/print/log/${log.data[0]!.id}/reprint-data`, headers),
  )
  expect(documents.map(({ qr_payload }) => garmentQrPayload(qr_payload))).toEqual(['L1:S102:LI9A2'])
})

test.each<{ how: Misbehaviour['how']; status: number; body: unknown }>([
  { how: { refuse: '门店已停业' }, status: 200, body: { code: 400, msg: '门店已停业' } },
  { how: '401-envelope', status: 200, body: { code: 401 } },
  { how: '401-status', status: 401, body: { code: 401 } },
  { how: '500-envelope', status: 500, body: { code: 500 } },
  { how: '500-empty', status: 500, body: null },
])('a request meets $how once, and does nothing', async ({ how, status, body }) => {
  const headers = await login('chain-owner')
  backend.misbehave({ method: 'PUT', path: 'laundry/message/*/read', how })
  const { id } = backend.state.messages.find(({ uid, is_read }) => uid === 1002 && !is_read)!

  const reply = await call(`laundry/message/${id}/read`, headers, 'PUT')
  const text = await reply.text()
  expect(reply.status).toBe(status)
  if (body) expect(JSON.parse(text)).toMatchObject(body)
  else expect(text).toBe('')
  expect(backend.state.messages.find(message => message.id === id)?.is_read).toBe(0)

  expect(await (await call('laundry/message/unread-count', headers)).json()).toMatchObject({ code: 1 })
})

test('an answer is lost or late only after the work is done', async () => {
  const headers = await login('single-owner')
  const own = backend.state.messages.filter(({ uid }) => uid === 1001)
  const unread = () => own.filter(({ is_read }) => !is_read).length
  const unreadAgain = () => own.forEach(message => (message.is_read = 0))

  backend.misbehave({ path: 'laundry/message/read-all', how: 'lose-answer' })
  await expect(call('laundry/message/read-all', headers, 'PUT').then(reply => reply.text())).rejects.toThrow()
  expect(unread()).toBe(0)

  unreadAgain()
  backend.misbehave({ path: 'laundry/message/read-all', how: { gateway: 504 } })
  const gateway = await call('laundry/message/read-all', headers, 'PUT')
  expect([gateway.status, await gateway.json(), unread()]).toMatchObject([504, { code: 504 }, 0])

  unreadAgain()
  backend.misbehave({ path: 'laundry/message/read-all', how: 'lost-then-done' })
  await expect(call('laundry/message/read-all', headers, 'PUT').then(reply => reply.text())).rejects.toThrow()
  expect(unread()).toBeGreaterThan(0)
  await backend.catchUp()
  expect(unread()).toBe(0)

  backend.misbehave({ path: 'laundry/message/read-all', how: { late: 1 } })
  expect((await call('laundry/message/read-all', headers, 'PUT')).status).toBe(200)
  // This answer would come long after the test.
  backend.misbehave({ path: 'auth/logout', how: { late: 600_000 } })
  const answer = call('auth/logout', headers, 'PUT').catch(() => 'broken off')
  await expect.poll(() => backend.state.sessions.has(headers.token!)).toBe(false)
  expect(await Promise.race([answer, 'not yet'])).toBe('not yet')
})
