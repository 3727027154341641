import { expect, test } from 'vitest'
import type { OperationLogRecord } from '../../api/operationLogs'
import { actionOf, contentOf, formatTime, matchesClientFilters, moduleOf, targetOf, withoutSecrets } from './logRules'

const record = (known: Partial<OperationLogRecord>): OperationLogRecord => ({
  id: 1,
  create_time: 0,
  username: '',
  type: 'POST',
  url: 'laundry/store/21',
  operation: '',
  params: {},
  ip: '',
  ...known,
})

test.each([
  ['laundry/member/7/order', '', 'member'],
  ['laundry/rbac/user/3', '', 'staff'],
  ['laundry/order/3/complete', '订单-完成', 'order'],
  ['laundry/service_account/recharge', '', 'price'],
  ['laundry/store/21', '门店-编辑', 'system'],
])('%s belongs to %s%s', (url, operation, module) => expect(moduleOf(record({ url, operation }))).toBe(module))

test.each([
  [{ amount_before: '9', amount_after: '8' }, '', '修改订单金额：¥9 → ¥8'],
  [{ price_before: '9' }, '', '修改价格：¥9 → ¥—'],
  [{ amount: '500' }, 'laundry/member/7/recharge', '会员充值 ¥500'],
  [{ amount: '500' }, 'laundry/service_account/recharge', '账户-充值'],
  [{ amount: '-5', reason: '登记错误' }, 'laundry/member/7/balance', '账户-充值，原因：登记错误'],
  ['{"service_phone":"13800008000"}', '', '修改联系电话：138****8000'],
  [{ service_phone: '1380000800' }, '', '修改联系电话：1380000800'],
  ['no json', '', '账户-充值'],
])('%j at %j reads %s', (params, url, text) =>
  expect(contentOf(withoutSecrets(record({ params, url, operation: '账户-充值' })))).toBe(text),
)

test('what was done, to what, and when', () => {
  expect(['会员-余额-调整', '登录', ''].map(operation => actionOf(record({ operation })))).toEqual([
    '余额-调整',
    '登录',
    '新增',
  ])
  expect(targetOf(record({ params: { order_no: '', target: '蓝色大衣' } }))).toBe('蓝色大衣')
  expect(targetOf(record({ url: 'laundry/order/12/?a=b' }))).toBe('12')
  expect([formatTime('2026-01-02'), formatTime(''), formatTime(0)]).toEqual(['2026-01-02', '', '—'])
})

test('no secret is shown, at any depth', () => {
  const params = {
    user: { password: 'a', new_password: 'b', mobile_code: 'c', item_code: 'd' },
    list: [{ Token: 'e' }],
  }
  const url = 'login/site?username=x&password=a%26b&item_code=d'
  const shown = withoutSecrets(record({ params: JSON.stringify(params), url }))
  expect(shown.params).toEqual({
    user: { password: '******', new_password: '******', mobile_code: '******', item_code: 'd' },
    list: [{ Token: '******' }],
  })
  expect(shown.url).toBe('login/site?username=x&password=******&item_code=d')
  expect(withoutSecrets(record({ params })).params).toEqual(shown.params)
  expect(withoutSecrets(record({ params: '{"username":"x","password":"ab' })).params).toBe('******')
})

test.each([
  [{ module: 'order' }, false],
  [{ module: 'member' }, true],
  [{ storeId: 21 }, true],
  [{ storeId: 22 }, false],
  [{ keyword: 'STORE_ID' }, true],
  [{ keyword: '大衣' }, false],
] as const)('the page’s filters %j: %s', (filters, matches) => {
  const entry = record({ url: 'laundry/member/7/order', params: { store_id: '21' } })
  expect(matchesClientFilters(entry, { module: '', storeId: 0, keyword: '', ...filters })).toBe(matches)
})
