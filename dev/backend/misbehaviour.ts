import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import type { Context, MiddlewareHandler } from 'hono'
import { setTimeout as sleep } from 'node:timers/promises'
import { type Env, Refusal, refusal } from './frame'

export interface Misbehaviour {
  /** Any method unless said. */
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** Below /adminapi/ or /api/. A star stands for one step, as in "laundry/order/*" for any one order. */
  path: string
  /**
   * The first four do what the request asks: only the answer is lost, comes so many milliseconds late or is a gateway's;
   * or the answer is lost at once, and the deed follows with `catchUp`.
   */
  how:
    | 'lose-answer'
    | { late: number }
    | { gateway: 502 | 504 }
    | 'lost-then-done'
    | { refuse: string; code?: number }
    | '401-envelope'
    | '401-status'
    | '500-envelope'
    | '500-empty'
  /** How many requests meet it: 1 unless said. */
  times?: number
}

/** `misbehave` orders what one of the next requests will meet; `middleware` serves it. */
export function misbehaviour() {
  const orders: (Misbehaviour & { times: number })[] = []
  const behind: (() => Promise<void>)[] = []

  function take(method: string, path: string) {
    const order = orders.find(order => (order.method ?? method) === method && matches(order.path, path))
    if (order && --order.times === 0) orders.splice(orders.indexOf(order), 1)
    return order?.how
  }

  const middleware: MiddlewareHandler<Env> = async (c, next) => {
    const how = take(c.req.method, c.req.path.replace(/^\/(adminapi|api)?\/?/, ''))
    if (!how) return next()
    if (how === 'lose-answer') {
      await next()
      tear(c)
    } else if (how === 'lost-then-done') {
      // Read before the connection breaks, or there is nothing left to carry out.
      await c.req.arrayBuffer()
      tear(c)
      behind.push(next)
    } else if (how === '401-envelope') return refusal(c, new Refusal('登录已失效，请重新登录', 401))
    else if (how === '401-status') return c.json({ code: 401, msg: '登录已失效，请重新登录', data: null }, 401)
    else if (how === '500-envelope') return c.json({ code: 500, msg: '服务器开小差了，请稍后再试', data: null }, 500)
    else if (how === '500-empty') return c.body(null, 500)
    else if ('refuse' in how) return refusal(c, new Refusal(how.refuse, how.code))
    else if ('gateway' in how) {
      await next()
      c.res = c.json({ code: how.gateway, msg: '网关等待后端应答超时', data: null }, how.gateway)
    } else {
      await next()
      await sleep(how.late, undefined, { ref: false })
    }
  }

  return {
    misbehave: (order: Misbehaviour) => void orders.push({ times: 1, ...order }),
    /** Does what was lost on its way and is still to be done. */
    async catchUp() {
      for (const act of behind.splice(0)) await act()
    },
    middleware,
  }
}

const matches = (wanted: string, path: string) => {
  const steps = path.split('/')
  const wantedSteps = wanted.split('/')
  return steps.length === wantedSteps.length && wantedSteps.every((step, at) => step === '*' || step === steps[at])
}

/**
 * The connection breaks in the middle of the answer. Breaking it before the first byte wouldn't do:
 * a browser sends such a request again by itself when it went out on a connection kept from an earlier one.
 */
function tear(c: Context<Env>): void {
  const { outgoing } = c.env
  outgoing.writeHead(200, { ...Object.fromEntries(c.res.headers), 'content-length': 1000 })
  outgoing.write('{', () => outgoing.destroy())
  c.res = RESPONSE_ALREADY_SENT
}
