import { afterAll, beforeAll, expect, test } from 'vitest'
import { everybodysPassword } from './accounts'
import type { Misbehaviour } from './misbehaviour'
import { type Backend, startBackend } from './server'

let backend: Backend
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
})
afterAll(() => backend.stop())

const call = (path: string, headers: HeadersInit = {}, method = 'GET') =>
  fetch(backend.address + path, { method, headers })

async function login(username: string): Promise<Record<string, string>> {
  const reply = await call(`login/site?username=${username}&password=${everybodysPassword}`)
  const { data } = (await reply.json()) as { data: { token: string; site_id: number } }
  return { token: data.token, 'site-id': String(data.site_id) }
}

test.each<{ how: Misbehaviour['how']; status: number; body: unknown }>([
  { how: { refuse: '门店已停业' }, status: 200, body: { code: 400, msg: '门店已停业' } },
  { how: { refuse: '号码重复', code: 409 }, status: 200, body: { code: 409, msg: '号码重复' } },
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
  const unread = () => backend.state.messages.filter(({ uid, is_read }) => uid === 1001 && !is_read).length

  backend.misbehave({ path: 'laundry/message/read-all', how: 'lose-answer' })
  await expect(call('laundry/message/read-all', headers, 'PUT').then(reply => reply.text())).rejects.toThrow()
  expect(unread()).toBe(0)

  backend.misbehave({ path: 'auth/logout', how: { late: 300 } })
  const answer = call('auth/logout', headers, 'PUT')
  await expect.poll(() => backend.state.sessions.has(headers.token!)).toBe(false)
  expect(await Promise.race([answer, 'not yet'])).toBe('not yet')
  expect((await answer).status).toBe(200)
})
