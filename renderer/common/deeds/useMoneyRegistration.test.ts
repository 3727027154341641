// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { ApiError } from '../../core/client'
import { reminderLines } from '../reminders/remind'
import { useMoneyRegistration } from './useMoneyRegistration'

const doubt = '林晓：网络连接失败；充值可能已入账，请先核对记录，勿重复登记'

/**
 * Opens a window for money of the same member each time. Its first try is booked, but the answer gets lost; `next` is
 * what the further ones do.
 */
function openWindow(next = async () => {}) {
  let tries = 0
  const scope = effectScope()
  const window = scope.run(() =>
    useMoneyRegistration({
      form: {},
      async send() {
        if (++tries === 1) throw new ApiError('网络连接失败')
        await next()
      },
      done: () => {},
      failure: '会员充值登记失败',
      whose: '林晓',
      id: 7,
      doubt: '充值可能已入账',
    }),
  )
  return { register: window!.register, close: () => scope.stop() }
}

test('the reminder of one window’s doubt stays when the next window’s money is registered', async () => {
  const first = openWindow()
  await first.register()
  first.close()
  const second = openWindow()
  await second.register()
  const retry = second.register()
  second.close()
  expect(await retry).toBe(true)
  expect(reminderLines.value.map(({ text }) => text)).toEqual([doubt])
})

test('a refused second try isn’t called a failure when the window is closed: the first one may be booked', async () => {
  const window = openWindow(() => Promise.reject(new ApiError('登录已失效', 401)))
  await window.register()
  const retry = window.register()
  window.close()
  expect(await retry).toBe(false)
  expect(reminderLines.value.map(({ text }) => text)).toEqual([doubt])
})
