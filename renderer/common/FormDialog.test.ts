// @vitest-environment happy-dom
import { setTimeout } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import FormDialog from './FormDialog.vue'

test('a second press while the dialog closes doesn’t save again', async () => {
  const submit = vi.fn(async () => true)
  createApp(FormDialog, { title: '新增门店', submitText: '保存', submit }).mount(document.body)
  await setTimeout()
  const press = () => document.querySelector('form')?.dispatchEvent(new Event('submit'))
  press()
  await setTimeout()
  press()
  expect(submit).toHaveBeenCalledOnce()
})
