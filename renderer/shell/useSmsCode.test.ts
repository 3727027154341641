import { expect, test, vi } from 'vitest'
import type { SentCode } from '../api/account'
import { useSmsCode } from './useSmsCode'

test.each([
  { retry_after: undefined, seconds: 60 },
  { retry_after: 0, seconds: 60 },
  { retry_after: 'abc', seconds: 60 },
  { retry_after: '45', seconds: 45 },
  { retry_after: -5, seconds: 1 },
])('another code may be asked for $seconds s after "$retry_after"', async ({ retry_after, seconds }) => {
  vi.useFakeTimers()
  const send = vi.fn(async () => ({ key: 'k', retry_after: retry_after as number }))
  const code = useSmsCode(send)
  expect(await code.request('13800010002')).toBe(true)
  expect([code.key, code.waitLabel]).toEqual(['k', `${seconds} 秒后重试`])
  expect(await code.request('13800010002')).toBe(false)
  vi.advanceTimersByTime(seconds * 1000)
  expect([code.key, code.waiting]).toEqual(['k', false])
  vi.useRealTimers()
})

test('a code that arrives after the number was changed doesn’t count', async () => {
  let answer: (sent: SentCode) => void = () => {}
  const code = useSmsCode(() => new Promise(resolve => (answer = resolve)))
  const request = code.request('13800010002')
  code.forget()
  answer({ key: 'k', retry_after: 60 })
  expect(await request).toBe(false)
  expect([code.key, code.waiting]).toEqual(['', false])
})
