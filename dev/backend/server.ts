import type { AddressInfo } from 'node:net'
import { createAdaptorServer } from '@hono/node-server'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { accountRoutes, type SmsCode } from './accounts'
import { cardRoutes } from './cards'
import { catalogueRoutes } from './catalogue'
import { couponRoutes } from './coupons'
import { adminRoutes, type Env, openRoutes, Refusal, refusal } from './frame'
import { factoryRoutes } from './factories'
import { garmentPictureRoutes } from './garmentPictures'
import { holdRoutes } from './holds'
import { knowledgeRoutes } from './knowledge'
import { memberRoutes } from './members'
import { messageRoutes } from './messages'
import { misbehaviour } from './misbehaviour'
import { orderCreationRoutes } from './orderCreation'
import { orderSettingsRoutes } from './orderSettings'
import { paymentRoutes } from './payments'
import { pictureRoutes } from './pictures'
import { printingRoutes } from './printing'
import { publicRoutes } from './public'
import { rechargeRoutes } from './recharges'
import { regionRoutes } from './regions'
import { seedState } from './state'
import { stockRoutes } from './stock/routes'
import { storeRoutes } from './stores'

interface Options {
  /** 0: a free one. */
  port: number
  /** Told of every SMS code that is sent. */
  showCode?: (code: SmsCode) => void
}

/** Starts a back-end of its own, with the same business every time. */
export async function startBackend({ port, showCode = () => {} }: Options) {
  const state = seedState()
  const { misbehave, middleware } = misbehaviour()

  const app = new Hono<Env>()
  app.use(cors({ origin: allowedOrigin, allowHeaders: ['token', 'site-id', 'lang', 'content-type'], maxAge: 600 }))
  app.use(middleware)
  app.onError((error, c) => {
    if (error instanceof Refusal) return refusal(c, error)
    console.error(error)
    return c.json({ code: 500, msg: '后端出错，请查看其输出', data: null }, 500)
  })
  app.notFound(c => c.json({ code: 404, msg: `接口不存在：${c.req.method} ${c.req.path}`, data: null }, 404))

  const open = openRoutes(app, '/adminapi/')
  const admin = adminRoutes(app, state)
  open.get('laundry/health', () => ({ status: 'ok' }))
  accountRoutes(open, admin, state, showCode)
  storeRoutes(admin, state)
  regionRoutes(admin)
  factoryRoutes(admin, state)
  catalogueRoutes(admin, state)
  memberRoutes(admin, state)
  rechargeRoutes(admin, state)
  cardRoutes(admin, state)
  couponRoutes(admin, state)
  orderSettingsRoutes(admin, state)
  holdRoutes(admin, state)
  orderCreationRoutes(admin, state)
  paymentRoutes(admin, state)
  printingRoutes(admin, state)
  messageRoutes(admin, state)
  knowledgeRoutes(admin, state)
  stockRoutes(admin, state)
  pictureRoutes(app, admin, state)
  garmentPictureRoutes(app)
  publicRoutes(openRoutes(app, '/api/'), state)

  const server = createAdaptorServer({ fetch: app.fetch })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', resolve)
  })

  return {
    /** The admin API's address. */
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/adminapi/`,
    state,
    misbehave,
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
