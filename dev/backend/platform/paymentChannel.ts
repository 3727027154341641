import { randomUUID } from 'node:crypto'
import type { Routes } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    /** This back-end's own address. */
    origin: string
    /** What happens when a payment code is paid, by the code's number. It happens only once. */
    phonePayments: Map<string, () => void>
  }
}

export function seedPaymentChannel(state: State): void {
  state.phonePayments = new Map()
}

/** The text of a payment code. It is an address; opening it counts as paying. */
export function paymentCode(state: State, pay: () => void): string {
  const number = randomUUID()
  state.phonePayments.set(number, pay)
  return `${state.origin}/pay/${number}`
}

export function paymentChannelRoutes({ app }: Routes, state: State) {
  app.get('/pay/:number', c => {
    const pay = state.phonePayments.get(c.req.param('number'))
    state.phonePayments.delete(c.req.param('number'))
    pay?.()
    return c.text(pay ? '支付成功' : '支付码已失效')
  })
}
