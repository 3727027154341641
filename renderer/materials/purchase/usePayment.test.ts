// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import {
  getKnowledgeOrder,
  getKnowledgePaymentOptions,
  type KnowledgeOrder,
  payKnowledgeOrder,
} from '../../api/knowledge'
import { usePayment } from './usePayment'

vi.mock('../../api/knowledge')

test.each(['the ways to pay', 'the code'])(
  'an order that ends before %s came stays ended on its dialog',
  async late => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const after = <Answer>(seconds: number, answer: Answer) =>
      new Promise<Answer>(resolve => setTimeout(() => resolve(answer), seconds * 1000))
    const isCode = late === 'the code'
    const ways = [{ key: 'wechatpay', name: '微信支付' }]
    vi.mocked(getKnowledgePaymentOptions).mockReturnValue(after(isCode ? 0 : 5, ways) as never)
    vi.mocked(payKnowledgeOrder).mockImplementation(() => after(5, 'wx') as never)
    const order = { id: 3, order_no: 'ZL1', order_status: 'PENDING' } as KnowledgeOrder
    vi.mocked(getKnowledgeOrder).mockResolvedValue({ ...order, order_status: 'CLOSED' })

    const scope = effectScope()
    onTestFinished(() => scope.stop())
    const payment = scope.run(() => usePayment(order, { paid: vi.fn(), lapsed: vi.fn(), buyAgain: vi.fn() }))!
    await vi.advanceTimersByTimeAsync(4000)
    const { error, hint } = payment
    expect(error).toBe('订单已关闭，请重新购买。')
    await vi.advanceTimersByTimeAsync(20_000)
    expect(payment).toMatchObject({ error, hint })
    expect(payKnowledgeOrder).toHaveBeenCalledTimes(isCode ? 1 : 0)
  },
)
