import { expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { Member } from '../../api/members'
import { useBalanceAdjustment } from './useBalanceAdjustment'

vi.mock('element-plus')
vi.mock('../../core/useAuthStore', () => ({ useAuthStore: () => ({ currentStoreId: 3 }) }))
vi.mock('../../api/members')

const member = { member_id: 7, balance: '50.00' } as Member
const options = { member: () => member, storeId: 3, adjusted: vi.fn() }
const open = () => effectScope().run(() => useBalanceAdjustment(options))!

test.each([
  { direction: 'DEDUCT', amount: '50', after: '0.00', field: undefined },
  { direction: 'DEDUCT', amount: '50.01', after: '-0.01', field: 'amount' },
  { direction: 'INCREASE', amount: '99999999.99', after: '100000049.99', field: undefined },
  { direction: 'INCREASE', amount: '100000000', after: false, field: 'amount' },
  { direction: 'INCREASE', amount: '1.234', after: false, field: 'amount' },
] as const)('$direction $amount leaves $after', async ({ direction, amount, after, field }) => {
  const adjustment = open()
  Object.assign(adjustment.form, { direction, amount, memo: '漏记' })
  await nextTick()
  adjustment.form.confirmed = true
  expect([adjustment.afterText, adjustment.complaint()?.field]).toEqual([after, field])
})

test('any change of the form removes the tick', async () => {
  const { form } = open()
  for (const change of [{ amount: '1' }, { direction: 'INCREASE' }, { reason_code: 'OTHER' }, { memo: '漏记' }]) {
    form.confirmed = true
    Object.assign(form, change)
    await nextTick()
    expect(form.confirmed).toBe(false)
  }
})
