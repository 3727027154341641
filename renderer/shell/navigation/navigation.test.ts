import { expect, test } from 'vitest'
import { factoryNavigation, isActiveEntry, navigationTarget } from './navigation'

const production = factoryNavigation.find(({ label }) => label === '加工')!

test.each([
  { open: ['factory-production', 'factory-orders'], target: 'factory-production' },
  { open: ['factory-orders'], target: 'factory-orders' },
  { open: [], target: undefined },
])('加工 leads to $target for who may open $open', ({ open, target }) => {
  expect(navigationTarget(production, (route: string) => open.some(name => name === route))).toBe(target)
  expect(isActiveEntry(production, 'factory-orders')).toBe(true)
})
