import { expect, test } from 'vitest'
import { workQueue } from './workQueue'

test('runs three at a time, urgent ones first and each only once, and a failure stops no other', async () => {
  const queue = workQueue<string>(3)
  const begun: string[] = []
  const ends = new Map<string, () => void>()
  const work = (key: string) => async () => {
    begun.push(key)
    await new Promise<void>(resolve => ends.set(key, resolve))
    if (key === 'b') throw new Error('broken')
    return key
  }
  const run = (key: string, isUrgent?: boolean) => queue.run(key, work(key), isUrgent)

  const outcomes = ['a', 'b', 'c', 'd', 'e'].map(key => run(key).catch(() => 'failed'))
  const sharing = run('a')
  run('f', true)
  run('e', true)
  for (const key of ['b', 'a', 'c', 'e', 'f', 'd']) {
    await expect.poll(() => ends.has(key)).toBe(true)
    ends.get(key)!()
  }
  expect(await Promise.all(outcomes)).toEqual(['a', 'failed', 'c', 'd', 'e'])
  expect(await sharing).toBe('a')
  await queue.ended()
  expect(begun.join('')).toBe('abcefd')
})
