import type { HttpBindings } from '@hono/node-server'
import type { Context, Hono } from 'hono'
import type { MenuNode } from '../../renderer/api/account'
import type { PageResult } from '../../renderer/core/client'
import type { Account } from './accounts/accounts'
import { logWrite } from './operationLog/logWrite'
import type { State } from './state'

export type Env = { Bindings: HttpBindings }
export type App = Hono<Env>

/** Thrown by routes to refuse a request; the text is shown to the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 400,
    /** What the answer about several records says of a refused one, such as `LAUNDRY_ORDER_NOT_READY`. */
    readonly reason = message,
  ) {
    super(message)
  }
}

/** A request as the routes get it. `Body` is the type of what the client sends. */
export interface Call<Body = unknown> {
  /** The user who sends the request. */
  account: Account
  token: string
  /** The number that stands for `:id` in the path. */
  id: number
  params: Record<string, string>
  query: Record<string, string>
  /** Query values that are lists, by their names without "[]". */
  lists: Record<string, string[]>
  body: Body
}

/** A request that needs no login. */
export type OpenCall<Body = unknown> = Omit<Call<Body>, 'account' | 'token'>

/** A key that only the site's owner holds. */
export const owner = 'owner'

/** A key that every signed-in user holds. */
export const anyone = ''

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

/** Routes below /adminapi/. Each names the permission that it needs; of several, one is enough. */
export function adminRoutes(app: App, state: State) {
  const on =
    (method: Method) =>
    <Body>(path: string, key: string | string[], answer: (call: Call<Body>) => unknown) =>
      app.on(method, pattern('/adminapi/', path), async c => {
        const { account, token } = signedIn(c, state)
        if (!mayUse(account, key)) throw new Refusal('当前账号没有此操作权限', 403)
        const call = await readCall<Body>(c)
        const data = await answer({ ...call, account, token })
        if (method !== 'GET') {
          const url = c.req.url.split('/adminapi/')[1] ?? ''
          const { site_id, username } = account
          logWrite(state, { site_id, username, type: method, url, params: call.body, ip: '127.0.0.1' })
        }
        return data instanceof File ? fileAnswer(c, data) : envelope(c, data)
      })
  return { get: on('GET'), post: on('POST'), put: on('PUT'), del: on('DELETE') }
}
type AdminRoutes = ReturnType<typeof adminRoutes>

/** Routes that need no login. */
export function openRoutes(app: App, base: '/adminapi/' | '/api/') {
  const on =
    (method: Method) =>
    <Body>(path: string, answer: (call: OpenCall<Body>) => unknown) =>
      app.on(method, pattern(base, path), async c => envelope(c, await answer(await readCall<Body>(c))))
  return { get: on('GET'), post: on('POST') }
}
type OpenRoutes = ReturnType<typeof openRoutes>

/** What a domain gets to register its routes. */
export interface Routes {
  /** Admin API, for signed-in users. */
  admin: AdminRoutes
  /** Admin API, without login. */
  open: OpenRoutes
  /** The public API. */
  published: OpenRoutes
  /** For answers that aren't JSON. */
  app: App
}

/** A part of the business, with a folder of its own. */
export interface Domain {
  /** Adds the domain's records to the state, which already has those of the domains before it. */
  seed?: (state: State) => void
  routes: ((routes: Routes, state: State) => void)[]
}

/** `:id` and every `…Id` match digits only. Otherwise `order/hold` would be taken for an order. */
const pattern = (base: string, path: string) => base + path.replace(/:(id|\w+Id)\b/g, ':$1{[0-9]+}')

function signedIn(c: Context, state: State) {
  const token = c.req.header('token') ?? ''
  const account = state.accounts.find(({ uid }) => uid === state.sessions.get(token))
  if (!account) throw new Refusal('登录已失效，请重新登录', 401)
  if (c.req.header('site-id') !== String(account.site_id)) throw new Refusal('当前账号不属于该站点', 403)
  return { account, token }
}

async function readCall<Body>(c: Context): Promise<OpenCall<Body>> {
  const params = c.req.param() as Record<string, string>
  return {
    id: Number(params.id),
    params,
    query: c.req.query(),
    lists: Object.fromEntries(Object.entries(c.req.queries()).map(([name, all]) => [name.replace('[]', ''), all])),
    body: (await readBody(c)) as Body,
  }
}

async function readBody(c: Context): Promise<unknown> {
  const type = c.req.header('content-type') ?? ''
  if (type.includes('multipart/form-data')) return c.req.parseBody()
  const text = await c.req.text()
  if (!text) return {}
  try {
    return JSON.parse(text)
  } catch {
    throw new Refusal('请求内容不是有效的 JSON')
  }
}

export const envelope = (c: Context, data: unknown) => c.json({ code: 1, msg: '操作成功', data: data ?? null })
const fileAnswer = async (c: Context, file: File) =>
  c.body(await file.arrayBuffer(), 200, {
    'content-type': file.type,
    'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(file.name)}`,
  })
export const refusal = (c: Context, error: Refusal) => c.json({ code: error.code, msg: error.message, data: null })

/** Cuts out the page that the query asks for; `page` begins with 1. */
export function pageOf<T>(rows: T[], query: Record<string, string>): PageResult<T> {
  const limit = Number(query.limit) || 15
  const start = ((Number(query.page) || 1) - 1) * limit
  return { data: rows.slice(start, start + limit), total: rows.length, last_page: Math.ceil(rows.length / limit) || 1 }
}

export function mayUse(account: Account, key: string | string[]): boolean {
  return (
    key === anyone || [key].flat().some(one => (one === owner ? account.is_admin === 1 : holds(account.menus, one)))
  )
}

const holds = (menus: MenuNode[], key: string): boolean =>
  menus.some(({ menu_key, auth = [], children = [] }) => menu_key === key || auth.includes(key) || holds(children, key))
