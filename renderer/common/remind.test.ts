import { expect, test } from 'vitest'
import { forget, remind, reminderLines } from './remind'

const texts = () => reminderLines.value.map(({ text }) => text)

test('the newest stands first, and what differs in its number alone is one line, closed as one', () => {
  remind('XP-58 离线（订单 LD202612240008）')
  remind('XP-58 离线（订单 LD202612240009）')
  remind('订单 LD202612240009 打印尚未完成')
  const unpaid = remind('订单 LD202612240009 收款未确认', 'error')
  remind('衣物 #17 已存放，但标签自动打印失败')
  remind('订单 LD202612240010 打印尚未完成')
  remind('衣物 LI9A2 已存放，但标签自动打印失败')
  expect(texts()).toEqual([
    '衣物 LI9A2、#17 已存放，但标签自动打印失败',
    '订单 LD202612240010、LD202612240009 打印尚未完成',
    '订单 LD202612240009 收款未确认',
    'XP-58 离线（订单 LD202612240009、LD202612240008）',
  ])
  reminderLines.value[0]?.close()
  unpaid.close()
  expect(forget('订单 LD202612240009 打印尚未完成')).toBe(true)
  expect(texts()).toEqual(['订单 LD202612240010 打印尚未完成', 'XP-58 离线（订单 LD202612240009、LD202612240008）'])
})

test('of many numbers the newest stands for all, so that what is said of them is seen', () => {
  for (const number of ['LI01', 'LI02', 'LI03', 'LI04']) remind(`衣物 ${number} 没有标签`)
  expect(reminderLines.value[0]).toMatchObject({
    text: '衣物 LI04、LI03、LI02、LI01 没有标签',
    brief: '衣物 LI04 等 4 项 没有标签',
  })
})
