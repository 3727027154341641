import { expect, onTestFinished, test, vi } from 'vitest'
import { seedState } from './state'

test('the records can be seeded on any day and at any hour, and nothing happens to an order before it is taken in', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  for (let hour = 0; hour < 7 * 24; hour += 27) {
    vi.setSystemTime(Date.UTC(2027, 0, 3, 20 + hour))
    const { orders } = seedState()
    const early = orders.filter(({ timeline, create_time }) => timeline.some(event => event.create_time < create_time))
    expect(early.map(({ order_no }) => order_no)).toEqual([])
  }
})
