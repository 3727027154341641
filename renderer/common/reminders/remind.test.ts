// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { forget, remind, reminderLines } from './remind'

const texts = () => reminderLines.value.map(({ text }) => text)

/** The number stands between two parts of the text. */
const remindOf = (before: string, number: string, after: string, type?: 'error') =>
  remind(before + number + after, { type, number })

test('the newest stands first; reminders that differ only in their number are one line, closed as one', () => {
  remindOf('XP-58 离线（订单 ', 'LD202612240008', '）')
  remindOf('XP-58 离线（订单 ', 'LD202612240009', '）')
  remindOf('订单 ', 'LD202612240009', ' 打印尚未完成')
  const unpaid = remindOf('订单 ', 'LD202612240009', ' 收款未确认', 'error')
  remindOf('衣物 ', '#17', ' 已存放，但标签自动打印失败')
  remindOf('订单 ', 'LD202612240010', ' 打印尚未完成')
  remindOf('衣物 ', 'LI9A2', ' 已存放，但标签自动打印失败')
  expect(texts()).toEqual([
    '衣物 LI9A2、#17 已存放，但标签自动打印失败',
    '订单 LD202612240010、LD202612240009 打印尚未完成',
    '订单 LD202612240009 收款未确认',
    'XP-58 离线（订单 LD202612240009、LD202612240008）',
  ])
  reminderLines.value[0]?.close()
  unpaid.close()
  expect(forget('订单 LD202612240009 打印尚未完成')).toBe('warning')
  expect(texts()).toEqual(['订单 LD202612240010 打印尚未完成', 'XP-58 离线（订单 LD202612240009、LD202612240008）'])
})

test('of many numbers only the newest is shown, so that there is room for the text', () => {
  for (const number of ['LI01', 'LI02', 'LI03', 'LI04']) remindOf('衣物 ', number, ' 没有标签')
  expect(reminderLines.value[0]).toMatchObject({
    text: '衣物 LI04、LI03、LI02、LI01 没有标签',
    brief: '衣物 LI04 等 4 项 没有标签',
  })
})

/** The program as it is started anew: with what this computer keeps, and nothing else. */
async function start(siteId: number) {
  vi.resetModules()
  const program = await import('./remind')
  program.remindedSite.value = siteId
  return { ...program, said: () => program.reminderLines.value.map(({ text }) => text) }
}

test('what was under way at a power cut is said at the next start, to its own site, until it is settled', async () => {
  localStorage.clear()
  vi.useFakeTimers({ now: new Date('2026-03-01T20:00') })
  onTestFinished(() => void vi.useRealTimers())
  const first = await start(1)
  first.sayAfterRestart('开单没有收到答复')
  first.sayAfterRestart('收款没有收到答复')()
  first.remind('订单 LD1 没有小票', { about: 'LD1', number: 'LD1' })
  first.remindUntilRestart('请直接在本窗口重试')
  expect(first.said()).toEqual(['请直接在本窗口重试', '订单 LD1 没有小票'])
  // The next morning it names its day, also if the program stayed open.
  vi.advanceTimersByTime(13 * 3_600_000)
  expect(first.said()).toEqual(['请直接在本窗口重试（2026-03-01）', '订单 LD1 没有小票（2026-03-01）'])

  // The next user at the same till belongs to another site.
  first.remindedSite.value = 2
  expect(first.said()).toEqual([])
  expect((await start(2)).said()).toEqual([])
  const second = await start(1)
  expect(second.said()).toEqual(['订单 LD1 没有小票（2026-03-01）', '开单没有收到答复（2026-03-01）'])
  second.forget('LD1')
  second.reminderLines.value[0]?.close()
  expect((await start(1)).said()).toEqual([])
  localStorage.setItem('laundry.pos.after-restart', '[{"siteId":1,')
  expect((await start(1)).said()).toEqual([])
})
