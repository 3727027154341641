import { expect, test } from 'vitest'
import { defaultPrintConfig } from '../../bridge/default-print-config'
import { normalizeConfig, normalizeScope, scopeKey } from './print-settings'

const server = 'https://laundry.example.com/adminapi'
const ids = { siteId: 12, storeId: 3 }

test.each([`${server}///`, 'HTTPS://Laundry.Example.com:443/adminapi/?lang=zh#top'])('%s is the same server', text => {
  expect(normalizeScope({ server: text, siteId: '12', storeId: 3 })).toEqual({ server, ...ids })
})

test('each server, site and store has settings of its own', () => {
  // The settings files on people's computers use this key, so it must never change.
  const key = '5405a993b2a04da6d092ed55fa3aaae3a4e35a9aa49f312a9114b5555e115c47'
  expect(scopeKey({ server, ...ids })).toBe(key)
  expect(scopeKey({ server, siteId: 1, storeId: 23 })).not.toBe(key)
})

test.each([
  [undefined, '打印配置范围无效'],
  [{ server: 'x', ...ids, siteId: 0 }, '打印配置门店无效'],
  [{ server, siteId: 12, storeId: 1.5 }, '打印配置门店无效'],
  [{ server, siteId: 2 ** 53, storeId: 3 }, '打印配置门店无效'],
  [{ server, siteId: 12, storeId: '' }, '打印配置门店无效'],
  [{ ...ids }, '打印配置服务器无效'],
  [{ server: 'laundry', ...ids }, '打印配置服务器无效'],
  [{ server: 'ftp://laundry.example.com', ...ids }, '打印配置服务器无效'],
  [{ server: 'https://me@laundry.example.com', ...ids }, '打印配置服务器无效'],
  [{ server: `${server}/${'x'.repeat(2048)}`, ...ids }, '打印配置服务器无效'],
])('the scope %o is refused', (scope, failure) => {
  expect(() => normalizeScope(scope)).toThrow(failure)
})

const role = { deviceName: 'Label', enabled: true, copies: 1, paperWidthMm: 50, paperHeightMm: 30 }

test('a configuration is brought in order, and a missing role gets its defaults', () => {
  const { version, receipt, washLabel, garmentTag } = normalizeConfig({
    version: 7,
    receipt: { ...role, deviceName: ` ${'x'.repeat(200)} `, copies: '3', paperWidthMm: '57.5', paperHeightMm: 1000 },
    washLabel: { ...role, deviceName: 5, enabled: 'true', autoPrint: 'false', showPrice: false },
  })
  expect(version).toBe(1)
  expect(receipt).toMatchObject({ deviceName: 'x'.repeat(200), copies: 3, paperWidthMm: 57.5, paperHeightMm: 1000 })
  expect(washLabel).toMatchObject({
    deviceName: '',
    enabled: false,
    autoPrint: true,
    showPrice: false,
    showMobile: true,
  })
  expect(garmentTag).toEqual(defaultPrintConfig().garmentTag)
})

test.each([
  [{ deviceName: 'x'.repeat(201), copies: 0 }, '打印机名称过长'],
  [{ copies: 0 }, '打印份数必须为 1 到 10'],
  [{ copies: 2.5 }, '打印份数必须为 1 到 10'],
  [{ copies: 11 }, '打印份数必须为 1 到 10'],
  [{ copies: undefined }, '打印份数必须为 1 到 10'],
  [{ paperWidthMm: 19.9 }, '打印纸张尺寸无效'],
  [{ paperHeightMm: 1001 }, '打印纸张尺寸无效'],
  [{ paperHeightMm: Infinity }, '打印纸张尺寸无效'],
  [{ paperWidthMm: null }, '打印纸张尺寸无效'],
])('a role with %o is refused', (change, failure) => {
  expect(() => normalizeConfig({ garmentTag: { ...role, ...change } })).toThrow(failure)
})
