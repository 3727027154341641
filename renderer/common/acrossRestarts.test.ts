// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'

/** The program as it is started anew: with what this computer keeps, and nothing else. */
async function start(siteId: number) {
  vi.resetModules()
  const program = { ...(await import('./acrossRestarts')), ...(await import('./remind')) }
  program.sayWhatWasLeft(siteId)
  return { ...program, said: () => program.reminderLines.value.map(({ text }) => text) }
}

test('what was under way when the power failed is said at the next start, to its own site, until it is settled', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T20:00') })
  onTestFinished(() => void vi.useRealTimers())
  const first = await start(1)
  first.sayAfterRestart('开单没有收到答复')
  first.sayAfterRestart('收款没有收到答复')()
  first.remindAcrossRestarts('订单 LD1 没有小票', 'warning', 'LD1')
  expect(first.said()).toEqual(['订单 LD1 没有小票'])

  // The next one at the same till is of another house.
  first.sayWhatWasLeft(2)
  expect(first.said()).toEqual([])
  expect((await start(2)).said()).toEqual([])
  vi.useFakeTimers({ now: new Date('2026-03-02T09:00') })
  const second = await start(1)
  expect(second.said()).toEqual(['订单 LD1 没有小票（2026-03-01）', '开单没有收到答复（2026-03-01）'])
  second.forget('LD1')
  second.reminderLines.value[0]?.close()
  await Promise.resolve()
  expect((await start(1)).said()).toEqual([])
  localStorage.setItem('laundry.pos.after-restart', '[{"siteId":1,')
  expect((await start(1)).said()).toEqual([])
})
