import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import type { Context, MiddlewareHandler } from 'hono'
import { setTimeout as sleep } from 'node:timers/promises'
import { type Env, Refusal, refusal } from './frame'

export interface Misbehaviour {
  /** Without a method, any one matches. */
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** The path below /adminapi/ or /api/. A star stands for one part, as in "laundry/order/*". */
  path: string
  /**
   * With the first three the request is carried out, but its answer is lost, comes `late` milliseconds too late, or is
   * a gateway's error. With 'lost-then-done' the answer is lost at once, and the request is carried out by `catchUp`.
   */
  how:
    | 'lose-answer'
    | { late: number }
    | { gateway: 502 | 504 }
    | 'lost-then-done'
    | { refuse: string }
    | '401-envelope'
    | '401-status'
    | '500-envelope'
    | '500-empty'
  /** How many requests are affected; 1 by default. */
  times?: number
}

/** Makes requests fail on purpose: `misbehave` tells how one of the next requests will fail, `middleware` does it. */
export function misbehaviour() {
  const planned: (Misbehaviour & { times: number })[] = []
  const postponed: (() => Promise<void>)[] = []

  function take(method: string, path: string) {
    const plan = planned.find(one => (one.method ?? method) === method && matches(one.path, path))
    if (plan && --plan.times === 0) planned.splice(planned.indexOf(plan), 1)
    return plan?.how
  }

  const middleware: MiddlewareHandler<Env> = async (c, next) => {
    const how = take(c.req.method, c.req.path.replace(/^\/(adminapi|api)?\/?/, ''))
    if (!how) return next()
    if (how === 'lose-answer') {
      await next()
      tear(c)
    } else if (how === 'lost-then-done') {
      // The body is read before the connection breaks; otherwise there would be nothing to carry out later.
      await c.req.arrayBuffer()
      tear(c)
      postponed.push(next)
    } else if (how === '401-envelope') return refusal(c, new Refusal('登录已失效，请重新登录', 401))
    else if (how === '401-status') return c.json({ code: 401, msg: '登录已失效，请重新登录', data: null }, 401)
    else if (how === '500-envelope') return c.json({ code: 500, msg: '服务器开小差了，请稍后再试', data: null }, 500)
    else if (how === '500-empty') return c.body(null, 500)
    else if ('refuse' in how) return refusal(c, new Refusal(how.refuse))
    else if ('gateway' in how) {
      await next()
      c.res = c.json({ code: how.gateway, msg: '网关等待后端应答超时', data: null }, how.gateway)
    } else {
      await next()
      await sleep(how.late, undefined, { ref: false })
    }
  }

  return {
    misbehave: (plan: Misbehaviour) => void planned.push({ times: 1, ...plan }),
    /** Carries out the requests that were lost with 'lost-then-done'. */
    async catchUp() {
      for (const act of postponed.splice(0)) await act()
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
 * Breaks the connection in the middle of the answer. Breaking it before the first byte wouldn't do: on a connection
 * that was used before, the browser would send the request again by itself.
 */
function tear(c: Context<Env>): void {
  const { outgoing } = c.env
  outgoing.writeHead(200, { ...Object.fromEntries(c.res.headers), 'content-length': 1000 })
  outgoing.write('{', () => outgoing.destroy())
  c.res = RESPONSE_ALREADY_SENT
}
