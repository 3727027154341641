import { expect, test } from 'vitest'
import { isPackage } from './build.mjs'

test('packages stay outside a stand-in, its own modules come in, also where paths begin with a drive', () => {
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
