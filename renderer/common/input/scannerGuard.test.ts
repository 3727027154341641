// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { guardAgainstScans } from './scannerGuard'

guardAgainstScans()

test('a scanner that has stored its codes sends them in one go: each reaches the field once', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  document.body.innerHTML = '<input data-takes-scans>'
  const field = document.querySelector('input')!
  const taken: string[] = []
  let typed = ''
  field.addEventListener('keydown', ({ key }) => {
    typed += key
    if (key === 'Enter') taken.push(typed)
    if (key === 'Enter') typed = ''
  })
  for (const key of [...'CS1-001', 'Enter', 'Enter', ...'CS1-002', 'Enter', 'Enter']) {
    field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
    if (key !== 'Enter') field.setRangeText(key, field.selectionStart!, field.selectionEnd!, 'end')
    await vi.advanceTimersByTimeAsync(0)
  }
  expect(taken).toEqual(['CS1-001Enter', 'CS1-002Enter'])
  // A code that stays in the field is replaced by the next one.
  expect(field.value).toBe('CS1-002')
})

test('an input method turns a code into words and keeps its Enter, but the field still gets both', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  document.body.innerHTML = '<input data-takes-scans>'
  const field = document.querySelector('input')!
  const taken: string[] = []
  field.addEventListener('keydown', ({ key }) => key === 'Enter' && taken.push(field.value))
  const press = (code: string, shiftKey = false) =>
    field.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Process', code, shiftKey, isComposing: true, bubbles: true }),
    )
  for (const code of ['KeyL', 'Digit1', 'Semicolon', 'KeyS', 'Digit8', 'Minus', 'Digit0']) {
    press(code, !/Digit|Minus/.test(code))
  }
  press('Enter')
  field.value = '里：是吧—0'
  field.dispatchEvent(new Event('compositionend'))
  await vi.runAllTimersAsync()
  expect(taken).toEqual(['L1:S8-0'])
})

test('a field that gets the cursor within a code takes all of it, and the number before is restored', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  document.body.innerHTML = '<input inputmode="decimal" value="12"><input data-takes-scans>'
  const [before, field] = document.querySelectorAll('input')
  const taken: string[] = []
  field!.addEventListener('keydown', ({ key }) => key === 'Enter' && taken.push(field!.value))
  for (const [at, key] of [...'L1:S102:LI8', 'Enter', 'Enter'].entries()) {
    const target = at < 4 ? before! : field!
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
    if (key !== 'Enter') target.value += key
  }
  await vi.runAllTimersAsync()
  expect([taken, before!.value]).toEqual([['L1:S102:LI8'], '12'])
})

test('a code that is scanned into the middle of the former one replaces it', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  document.body.innerHTML = '<input data-takes-scans value="CS1-001">'
  const field = document.querySelector('input')!
  const taken: string[] = []
  field.addEventListener('keydown', ({ key }) => key === 'Enter' && taken.push(field.value))
  field.setSelectionRange(7, 7)
  for (const key of [...'CS1-002', 'Enter', 'Enter']) {
    field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
    if (key !== 'Enter') field.setRangeText(key, field.selectionStart!, field.selectionEnd!, 'end')
  }
  await vi.runAllTimersAsync()
  expect(taken).toEqual(['CS1-002'])
})
