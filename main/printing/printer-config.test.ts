import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defaultPrintConfig } from '../../bridge/default-print-config'
import { scopeKey } from './print-settings'
import { readPrintConfig, savePrintConfig } from './printer-config'

const system = vi.hoisted(() => ({ folder: '' }))
vi.mock('electron', () => ({ app: { getPath: () => system.folder } }))

const store = (storeId: number) => ({ server: 'https://laundry.example.com/adminapi', siteId: 1, storeId })
const configFor = (deviceName: string) => {
  const config = defaultPrintConfig()
  return { ...config, receipt: { ...config.receipt, deviceName } }
}
const file = () => join(system.folder, 'printer-config-v1.json')
const damaged = '本地打印配置损坏，请在打印设置中恢复默认配置'

beforeEach(async () => {
  system.folder = await mkdtemp(join(tmpdir(), 'printer-config-'))
})
afterEach(() => rm(system.folder, { recursive: true }))

test('stores that are saved at once keep their own printers, in the order of the first save', async () => {
  expect(await readPrintConfig(store(1))).toEqual(defaultPrintConfig())
  const refused = savePrintConfig(store(1), { receipt: {} })
  await Promise.all([
    expect(refused).rejects.toThrow('打印份数必须为 1 到 10'),
    savePrintConfig(store(1), configFor('first')),
    savePrintConfig(store(2), configFor('second')),
    savePrintConfig(store(1), configFor('third')),
  ])
  const saved = [1, 2].map(id => [
    scopeKey(store(id)),
    { scope: store(id), config: configFor(id === 1 ? 'third' : 'second') },
  ])
  const text = JSON.stringify({ version: 1, scopes: Object.fromEntries(saved) }, null, 2)
  expect(await readFile(file(), 'utf8')).toBe(text)
  expect(await readPrintConfig(store(2))).toEqual(configFor('second'))
})

test.each(['{}', '{"version":"1","scopes":{}}', '{"version":1,"scopes":[]}', '{"version":1,"sco'])(
  'the damaged file %s fails every read until a save replaces it, and a copy of it is kept',
  async content => {
    await writeFile(file(), content)
    await expect(readPrintConfig(store(1))).rejects.toThrow(damaged)
    await savePrintConfig(store(1), configFor('new'))
    expect(await readPrintConfig(store(1))).toEqual(configFor('new'))
    expect(await readPrintConfig(store(2))).toEqual(defaultPrintConfig())
    const aside = (await readdir(system.folder)).filter(name => /^printer-config-v1\.json\.corrupt-\d{13}$/.test(name))
    expect(await Promise.all(aside.map(name => readFile(join(system.folder, name), 'utf8')))).toEqual([content])
  },
)

test('a file that can’t be read at all is not replaced', async () => {
  await mkdir(file())
  await expect(savePrintConfig(store(1), configFor('new'))).rejects.toThrow(damaged)
  expect(await readdir(system.folder)).toEqual(['printer-config-v1.json'])
})
