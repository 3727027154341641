// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { forget, remind } from './remind'

const shown = () => [...document.querySelectorAll('.el-message__content')].map(({ textContent }) => textContent)

test('Escape, pressed for a dialog, leaves a reminder where it is; its mark closes it, and so does the program', async () => {
  remind('收款未确认', 'error')
  remind('标签未打印')
  await vi.waitFor(() => expect(shown()).toHaveLength(2))
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true }))
  await new Promise(resolve => setTimeout(resolve, 50))
  await vi.waitFor(() => expect(shown()).toEqual(['收款未确认', '标签未打印']))

  document.querySelector<HTMLElement>('.el-message__closeBtn')?.click()
  await vi.waitFor(() => expect(shown()).toEqual(['标签未打印']))
  forget('标签未打印')
  await vi.waitFor(() => expect(shown()).toEqual([]))
})
