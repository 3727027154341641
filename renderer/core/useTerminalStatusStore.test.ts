// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { useTerminalStatusStore } from './useTerminalStatusStore'

const get = vi.hoisted(() => vi.fn())
vi.mock('./client', () => ({ get }))

test('checks at once, on every change of the network and every 15 seconds, one check at a time', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const terminal = useTerminalStatusStore()
  let answer: (health: unknown) => void = () => {}
  get.mockImplementation(() => new Promise(resolve => (answer = resolve)))

  terminal.startMonitoring()
  terminal.startMonitoring()
  window.dispatchEvent(new Event('online'))
  expect(get).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(40)
  answer({ status: 'ok' })
  await vi.advanceTimersByTimeAsync(0)
  expect(terminal.network).toMatchObject({ status: 'online', latency: 40 })

  await vi.advanceTimersByTimeAsync(15_000)
  expect(terminal.network.status).toBe('checking')
  answer({ status: 'busy' })
  await vi.advanceTimersByTimeAsync(0)
  expect(terminal.network.status).toBe('offline')

  window.dispatchEvent(new Event('offline'))
  terminal.stopMonitoring()
  answer({ status: 'ok' })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(terminal.network.status).toBe('checking')
  expect(get).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})
