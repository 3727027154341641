import { expect, onTestFinished, test, vi } from 'vitest'
import { seedState } from './state'

test('the records can be seeded on every day of the week', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  for (let day = 4; day <= 10; day++) {
    vi.setSystemTime(Date.UTC(2027, 0, day, 3))
    expect(seedState).not.toThrow()
  }
})
