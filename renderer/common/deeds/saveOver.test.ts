import { expect, test } from 'vitest'
import { takeChanges } from './saveOver'

const filled = { name: '加急', mode: 'percent', value: '50', stores: [21, 22], remark: '' }
const together = [['mode', 'value']] as const

test.each([
  { what: 'what nobody edited', typed: {}, written: {} },
  { what: 'one field', typed: { name: '特急' }, written: { name: '特急' } },
  { what: 'half of a pair', typed: { value: '60' }, written: { mode: 'percent', value: '60' } },
  { what: 'a list in another order', typed: { stores: [22, 21] }, written: {} },
  { what: 'one more of a list', typed: { stores: [21, 22, 23] }, written: { stores: [22, 24, 23] } },
  { what: 'one less of a list', typed: { stores: [21] }, written: { stores: [24] } },
])('$what goes over what a colleague has changed', ({ typed, written }) => {
  const now = { name: '加急', mode: 'fixed', value: '20', stores: [22, 24], remark: '限当日' }
  expect(takeChanges({ ...filled, ...typed }, { ...filled }, together)(now)).toEqual(written)
})

test('what was put back after a try goes along: nobody knows whether that one was stored', () => {
  const shown = { ...filled }
  takeChanges({ ...filled, value: '60', stores: [21, 22, 23] }, shown, together)
  const stored = { stores: [21, 22, 23] }
  expect(takeChanges(filled, shown, together)(stored)).toEqual({ mode: 'percent', value: '50', stores: [21, 22] })
})
