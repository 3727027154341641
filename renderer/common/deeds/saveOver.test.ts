// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { persistAuth, readPersistedAuth } from '../../core/persistedAuth'
import { recordWriter } from './recordWriter'
import { saveOver, takeChanges } from './saveOver'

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

test('a field that is changed back after a failed try is written, too, since that try may have been stored', () => {
  const shown = { ...filled }
  takeChanges({ ...filled, value: '60', stores: [21, 22, 23] }, shown, together)
  const stored = { stores: [21, 22, 23] }
  expect(takeChanges(filled, shown, together)(stored)).toEqual({ mode: 'percent', value: '50', stores: [21, 22] })
})

test('saves of one record from several screens at the same time keep each other’s changes', async () => {
  let stored = { name: '加急', price: '5', remark: '' }
  const shown = { ...stored }
  const write = async (record: typeof stored) => void (stored = record)
  const save = (edits: Partial<typeof stored>) =>
    saveOver(() => edits, { lock: 'extras', read: async () => stored, write })
  const requests = {
    lock: 'extras',
    read: async () => new Map([[1, stored]]),
    add: write,
    edit: (_: number, body: typeof stored) => write(body),
  }
  // A save with another lock doesn't wait for one that hangs.
  void saveOver(() => ({}), { lock: 'order rules', read: () => new Promise<object>(() => {}), write: vi.fn() })
  const writeRecord = recordWriter(1, shown, requests)
  await Promise.all([save({ name: '特急' }), writeRecord({ ...shown, price: '8' }), save({ remark: '限当日' })])
  expect(stored).toEqual({ name: '特急', price: '8', remark: '限当日' })
})

test('what was read for one site is not written into the settings of the next, which needn’t wait for it', async () => {
  const write = vi.fn()
  const read = async () => {
    persistAuth({ ...readPersistedAuth(), token: 'of the next house', siteId: 2 })
    return filled
  }
  const edits = () => ({ value: '60' })
  await expect(saveOver(edits, { lock: 'extras', read, write })).rejects.toThrow('登录已变更')
  expect(write).not.toHaveBeenCalled()

  void saveOver(edits, { lock: 'extras', read: () => new Promise<typeof filled>(() => {}), write })
  persistAuth({ ...readPersistedAuth(), siteId: 3 })
  await saveOver(edits, { lock: 'extras', read: async () => filled, write })
  expect(write).toHaveBeenCalledOnce()
})
