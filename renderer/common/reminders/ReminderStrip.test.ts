// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createApp, nextTick } from 'vue'
import { remind } from './remind'
import ReminderStrip from './ReminderStrip.vue'

test('after all reminders were closed, the next one doesn’t cover the screen', async () => {
  createApp(ReminderStrip).mount(document.createElement('div'))
  remind('订单 LD1 未收款')
  remind('衣物 LI2 没有标签')
  const press = async (button: string) => {
    await nextTick()
    document.querySelector<HTMLElement>(button)?.click()
    await nextTick()
  }
  const isOpen = () => document.querySelector('.reminders')?.classList.contains('showsAll')
  await press('.all')
  expect(isOpen()).toBe(true)
  await press('[aria-label="关闭提醒"]')
  await press('[aria-label="关闭提醒"]')
  remind('订单 LD3 未收款')
  await nextTick()
  expect(isOpen()).toBe(false)
})
