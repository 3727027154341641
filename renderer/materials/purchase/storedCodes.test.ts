import { beforeEach, expect, test, vi } from 'vitest'
import type { KnowledgeOrder } from '../../api/knowledge'
import { paymentCode, readStoredCode, storeCode } from './storedCodes'

const entries = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => entries.get(key) ?? null,
  setItem: (key: string, value: string) => entries.set(key, value),
  removeItem: (key: string) => entries.delete(key),
})
beforeEach(() => entries.clear())

const order = (known: Partial<KnowledgeOrder> = {}) =>
  ({ id: 3, site_id: 102, buyer_user_id: 7, order_no: 'ZL1', payment_expire_at: 100, ...known }) as KnowledgeOrder

test.each([
  ['in time', order(), 99_999, true, 1],
  ['at its last second', order(), 100_000, false, 0],
  ['under another number', order({ order_no: 'ZL2' }), 0, false, 0],
  ['of another buyer', order({ buyer_user_id: 8 }), 0, false, 1],
])('a code read %s', (_, asked, now, isFound, left) => {
  storeCode(order(), 'wechatpay', 'wx')
  expect([readStoredCode(asked, now)?.code === 'wx', entries.size]).toEqual([isFound, left])
})

test('a code without an end is never shown again, and no broken entry stops a purchase', () => {
  storeCode(order({ payment_expire_at: undefined }), 'wechatpay', 'wx')
  expect(readStoredCode(order(), 0)).toBeNull()
  entries.set('laundry:knowledge-payment:102:7:3', '{')
  expect(readStoredCode(order(), 0)).toBeNull()
})

test.each([
  ['wx', 'wx'],
  [{ code_url: 'a', url: 'c' }, 'a'],
  [{ code_url: '', qr_code: 'b', url: 'c' }, 'b'],
  [{}, ''],
  [null, ''],
])('%j holds the code %j', (reply, code) => expect(paymentCode(reply)).toBe(code))
