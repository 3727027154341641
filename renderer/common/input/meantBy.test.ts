import { expect, test } from 'vitest'
import { meantBy } from './meantBy'

test.each([
  { typed: '沙发套', options: ['懒人沙发套', '沙发套'], meant: ['沙发套'] },
  { typed: '1号店', options: ['11号店', '1号店（总店）', '1号店二部'], meant: ['1号店（总店）'] },
  { typed: 'xp-80c', options: ['XP-80C (副本 1)', 'XP-80C'], meant: ['XP-80C'] },
  { typed: '沙发', options: ['懒人沙发套', '沙发套'], meant: ['懒人沙发套', '沙发套'] },
  { typed: '短袖', options: ['短袖衬衫', '短袖 T 恤'], meant: ['短袖衬衫', '短袖 T 恤'] },
  { typed: '2', options: ['2 米窗帘', '2.5 米窗帘'], meant: ['2 米窗帘', '2.5 米窗帘'] },
  { typed: '24', options: ['CS2-124', 'CS2-240', 'CS2-024'], meant: ['CS2-024'] },
  { typed: 'CS2-24', options: ['CS2-240', 'CS2-241'], meant: [] },
  { typed: 'CS2-', options: ['CS2-001', 'CS2-002'], meant: ['CS2-001', 'CS2-002'] },
])('$typed means $meant', ({ typed, options, meant }) => {
  expect(meantBy(typed, options)).toEqual(meant)
})
