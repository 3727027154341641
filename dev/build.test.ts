import { expect, test } from 'vitest'
import { isPackage } from './build.mjs'

test('packages aren’t bundled into a stand-in but its own modules are, also where paths begin with a drive', () => {
  const packages = ['hono', '@hono/node-server', 'node:fs', 'q']
  const modules = [
    './server',
    '../../bridge/preload',
    '/laundry/dev/main.ts',
    'C:\\laundry\\dev\\main.ts',
    'd:/laundry/main.ts',
  ]
  expect([...packages, ...modules].filter(name => isPackage.test(name))).toEqual(packages)
})
