import type { AddressInfo } from 'node:net'
import { createAdaptorServer } from '@hono/node-server'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { accountRoutes, type SmsCode } from './accounts/accounts'
import { cardRoutes } from './members/cards'
import { catalogueRoutes } from './catalogue/catalogue'
import { couponRoutes } from './members/coupons'
import { adminRoutes, type Env, openRoutes, Refusal, refusal } from './frame'
import { factoryRoutes } from './factories/factories'
import { garmentPictureRoutes } from './photos/garmentPictures'
import { holdRoutes } from './orders/holds'
import { knowledgeRoutes } from './knowledge/knowledge'
import { memberRoutes } from './members/members'
import { messageRoutes } from './messages/messages'
import { misbehaviour } from './misbehaviour'
import { orderCreationRoutes } from './orders/orderCreation'
import { orderSettingsRoutes } from './orders/orderSettings'
import { paymentRoutes } from './orders/payments'
import { pictureRoutes } from './photos/pictures'
import { printingRoutes } from './printing/printing'
import { publicRoutes } from './platform/public'
import { rechargeRoutes } from './members/recharges'
import { regionRoutes } from './stores/regions'
import { seedState } from './state'
import { stockRoutes } from './stock/routes'
import { storeRoutes } from './stores/stores'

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
