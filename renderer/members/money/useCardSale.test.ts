import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { getMemberCardOptions, type Member, type MemberCardOption } from '../../api/members'
import { useCardSale, validityText } from './useCardSale'

vi.mock('element-plus')
vi.mock('../../core/useAuthStore', () => ({ useAuthStore: () => ({ currentStoreId: 3 }) }))
vi.mock('../../api/members')

const card = (activity_id: number, purchase_price: string) =>
  ({ activity_id, purchase_price, max_purchase_quantity: 5 }) as MemberCardOption
beforeEach(() => void vi.mocked(getMemberCardOptions).mockResolvedValue([card(1, '19.90'), card(2, '99.00')]))

test('another card, quantity or way to pay removes the tick', async () => {
  const sale = effectScope().run(() => useCardSale({ member_id: 7 } as Member, 3, vi.fn()))!
  await vi.waitFor(() => expect(sale.chosen?.activity_id).toBe(1))
  sale.form.purchase_quantity = 3
  await nextTick()
  expect(sale.due).toBe('59.70')
  for (const [change, due] of [
    [{ pay_type: 'WECHAT' }, '59.70'],
    [{ purchase_quantity: 2 }, '39.80'],
    [{ activity_id: 2 }, '99.00'],
  ] as const) {
    sale.form.confirmed = true
    expect(sale.complaint()).toBeUndefined()
    Object.assign(sale.form, change)
    await nextTick()
    expect([sale.form.confirmed, sale.due]).toEqual([false, due])
  }
  sale.form.purchase_quantity = 6
  expect(sale.complaint()?.text).toBe('本次最多可购买 5 份')
})

test.each([
  [{ valid_type: 'AFTER_RECEIVE', valid_days: 30 }, '领取后 30 天有效'],
  [{ valid_type: 'FIXED_RANGE', valid_start_time: new Date(2026, 2, 5).getTime() / 1000 }, '2026-03-05 至 —'],
  [{ valid_type: 'ACTIVITY' }, '随活动周期有效'],
])('%o: %s', (terms, text) => expect(validityText({ ...card(1, '1'), ...terms })).toBe(text))
