import { expect, test } from 'vitest'
import { workQueue } from './workQueue'

test('runs three at a time and each only once, and a failure stops no other', async () => {
  const queue = workQueue<string>(3)
  const begun: string[] = []
  const ends = new Map<string, () => void>()
  const work = (key: string) => async () => {
    begun.push(key)
    await new Promise<void>(resolve => ends.set(key, resolve))
    if (key === 'b') throw new Error('broken')
    return key
  }

  const outcomes = ['a', 'b', 'c', 'd', 'e'].map(key => queue.run(key, work(key)).catch(() => 'failed'))
  const sharing = ['a', 'e'].map(key => queue.run(key, work(key)))
  for (const key of ['b', 'a', 'c', 'e', 'd']) {
    await expect.poll(() => ends.has(key)).toBe(true)
    ends.get(key)!()
  }
  expect(await Promise.all(outcomes)).toEqual(['a', 'failed', 'c', 'd', 'e'])
  expect(await Promise.all(sharing)).toEqual(['a', 'e'])
  await queue.ended()
  expect(begun.join('')).toBe('abcde')
})
