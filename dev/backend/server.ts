import { createAdaptorServer } from '@hono/node-server'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import type { AddressInfo } from 'node:net'
import { domains } from './domains'
import { adminRoutes, type Env, openRoutes, Refusal, refusal, type Routes } from './frame'
import { misbehaviour } from './misbehaviour'
import { seedState } from './state'

interface Options {
  /** 0: any free port. */
  port: number
}

/** Starts a back-end with its own records, which are the same every time. */
export async function startBackend({ port }: Options) {
  const state = seedState()
  const { misbehave, catchUp, middleware } = misbehaviour()

  const app = new Hono<Env>()
  app.use(
    cors({
      origin: allowedOrigin,
      allowHeaders: ['token', 'site-id', 'lang', 'content-type', 'x-signature'],
      maxAge: 600,
    }),
  )
  app.use(middleware)
  app.onError((error, c) => {
    if (error instanceof Refusal) return refusal(c, error)
    console.error(error)
    return c.json({ code: 500, msg: '后端出错，请查看其输出', data: null }, 500)
  })
  app.notFound(c => c.json({ code: 404, msg: `接口不存在：${c.req.method} ${c.req.path}`, data: null }, 404))

  const routes: Routes = {
    admin: adminRoutes(app, state),
    open: openRoutes(app, '/adminapi/'),
    published: openRoutes(app, '/api/'),
    app,
  }
  for (const register of domains.flatMap(domain => domain.routes)) register(routes, state)

  const server = createAdaptorServer({ fetch: app.fetch })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', resolve)
  })

  state.origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return {
    /** The admin API's address. */
    address: `${state.origin}/adminapi/`,
    state,
    misbehave,
    catchUp,
    stop: () =>
      new Promise<void>(resolve => {
        server.close(() => resolve())
        if ('closeAllConnections' in server) server.closeAllConnections()
      }),
  }
}
export type Backend = Awaited<ReturnType<typeof startBackend>>

/** The program's page comes from a file, whose origin reads "null" or "file://", or from a server on this computer. */
const allowedOrigin = (origin: string) =>
  /^(null|file:\/\/|https?:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?)$/.test(origin) ? origin : null
