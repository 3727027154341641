import { randomUUID } from 'node:crypto'
import type { Routes } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    /** Where this back-end is reached. */
    origin: string
    /** What paying by phone does, by the code's number; it happens once. */
    phonePayments: Map<string, () => void>
  }
}

export function seedPaymentChannel(state: State): void {
  state.phonePayments = new Map()
}

/** The text of a code to pay with. It is an address: whoever opens it has paid. */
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
