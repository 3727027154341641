import { expect, test } from 'vitest'
import type { SmsAccount, SmsSendRecord } from '../../api/sms'
import { isBillingPending, sentAt, smsFigures } from './smsTexts'

const account: SmsAccount = { month_accepted: 3, month_failed: 0, pending_count: 1, billing_enabled: false }

test.each([
  ['nothing known', undefined, ['—', undefined], ['—', undefined], ['—', '次']],
  ['no subscription', account, ['未开通', undefined], ['未开通', undefined], ['3', '次']],
  ['none in a list', { ...account, subscription: [] }, ['未开通', undefined], ['未开通', undefined], ['3', '次']],
  ['counted later', { ...account, subscription: {} }, ['待启用', undefined], ['未开通', undefined], ['3', '次']],
  [
    'in use',
    { ...account, subscription: {}, billing_enabled: true, used_quantity: 0, included_quantity: 500 },
    ['0', '条'],
    ['500', '条'],
    ['3', '次'],
  ],
])('%s', (_, known, used, included, accepted) => {
  const { cards, overview } = smsFigures(known)
  expect([overview.已结算用量, overview.年度赠送, cards.本月通道受理].map(({ value, unit }) => [value, unit])).toEqual([
    used,
    included,
    accepted,
  ])
  expect(isBillingPending(known)).toBe(used[0] === '待启用')
})

test('a time comes as text or as seconds, and may be missing', () => {
  const at = (send_time: number | string, create_time: number | string) =>
    sentAt({ send_time, create_time } as SmsSendRecord)
  expect([at('2026-01-02 03:04:05', 1), at(0, '2026-01-01'), at(0, 0)]).toEqual([
    '2026-01-02 03:04:05',
    '2026-01-01',
    '—',
  ])
})
