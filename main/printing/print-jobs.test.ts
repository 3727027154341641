import { defaultPrintConfig } from '../../bridge/default-print-config'
import { unansweredPrint } from '../../bridge/unanswered-print'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserWindowConstructorOptions, WebContentsPrintOptions } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { executePrint, testPrinter } from './print-jobs'
import { savePrintConfig } from './printer-config'

type Print = (options: WebContentsPrintOptions, done: (success: boolean, reason: string) => void) => void

const system = vi.hoisted(() => ({
  folder: '',
  open: 0,
  jobs: [] as WebContentsPrintOptions[],
  print: (() => {}) as Print,
}))

vi.mock('electron', () => ({
  app: { getPath: () => system.folder },
  BrowserWindow: class {
    constructor(readonly options: BrowserWindowConstructorOptions) {
      system.open++
    }
    loadURL = async (address: string) => {
      if (address.includes(encodeURIComponent('坏页面'))) throw new Error('ERR_FAILED')
    }
    webContents = {
      print: ((options, done) => {
        system.jobs.push(options)
        system.print(options, done)
      }) as Print,
    }
    destroy = () => void system.open--
  },
}))

const scope = { server: 'https://laundry.example.com/adminapi', siteId: 1, storeId: 2 }
const receipt = {
  templateCode: 'ORDER_RECEIPT',
  documents: [{ order_no: 'LD1', customer_name: '半个👗'.slice(0, -1) }],
}
const succeed: Print = (_options, done) => done(true, '')

const saveReceiptPrinter = (change: object) =>
  savePrintConfig(scope, { receipt: { ...defaultPrintConfig().receipt, deviceName: 'Receipt', ...change } })

beforeEach(async () => {
  system.folder = await mkdtemp(join(tmpdir(), 'print-jobs-'))
  Object.assign(system, { open: 0, jobs: [], print: succeed })
  await saveReceiptPrinter({})
})
afterEach(async () => {
  vi.useRealTimers()
  await rm(system.folder, { recursive: true })
})

test('a job is printed silently on its role’s paper, also when the role is switched off', async () => {
  await saveReceiptPrinter({ enabled: false, copies: 3, paperWidthMm: 57.5, paperHeightMm: 30 })
  expect(await testPrinter(scope, 'receipt')).toEqual({ success: true, deviceName: 'Receipt', copies: 3 })
  expect(system.jobs).toEqual([
    {
      silent: true,
      printBackground: true,
      deviceName: 'Receipt',
      copies: 3,
      margins: { marginType: 'none' },
      pageSize: { width: 57_500, height: 30_000 },
    },
  ])
  expect(system.open).toBe(0)
})

test('jobs run one at a time, with the settings of their turn, and a failed one doesn’t stop the next', async () => {
  const reasons = ['Print job canceled', '']
  system.print = (_options, done) => {
    expect(system.open).toBe(1)
    const reason = reasons.shift()
    void saveReceiptPrinter({ copies: 2 }).then(() => done(reason === undefined, reason ?? ''))
  }
  const outcomes = await Promise.allSettled([
    executePrint(scope, { ...receipt, documents: [{ order_no: '坏页面' }] }),
    executePrint(scope, { templateCode: 'GARMENT_TAG', documents: [{ qr_payload: 'L1:A:LI1' }] }),
    executePrint(scope, receipt),
    executePrint(scope, receipt),
    executePrint(scope, receipt),
  ])
  expect(outcomes).toEqual([
    { status: 'rejected', reason: new Error('ERR_FAILED') },
    { status: 'rejected', reason: new Error('尚未选择打印机') },
    ...[
      { success: false, deviceName: 'Receipt', copies: 1, error: 'Print job canceled' },
      { success: false, deviceName: 'Receipt', copies: 2, error: '打印机未完成任务' },
      { success: true, deviceName: 'Receipt', copies: 2 },
    ].map(value => ({ status: 'fulfilled', value })),
  ])
  expect(system.open).toBe(0)
})

test('a printer that never answers holds up its own jobs for two minutes, and no other printer’s jobs', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const label = { ...defaultPrintConfig().washLabel, deviceName: 'Label' }
  await savePrintConfig(scope, { receipt: { ...label, deviceName: 'Receipt' }, washLabel: label })
  system.print = (options, done) => options.deviceName === 'Label' && done(true, '')
  const silent = executePrint(scope, receipt)
  await vi.waitUntil(() => system.jobs.length === 1, 10_000)
  const next = executePrint(scope, receipt)
  expect(await testPrinter(scope, 'washLabel')).toMatchObject({ success: true })
  vi.advanceTimersByTime(119_999)
  expect(system.open).toBe(1)
  system.print = succeed
  vi.advanceTimersByTime(1)
  expect(await silent).toEqual({ success: false, deviceName: 'Receipt', copies: 1, error: unansweredPrint })
  expect(await next).toMatchObject({ success: true })
  expect(system.open).toBe(0)
})

test.each([
  [null, '打印任务无效'],
  [{ templateCode: 'toString', documents: [{}] }, '不支持的打印模板'],
  [{ ...receipt, documents: [] }, '打印文档数量无效'],
  [{ ...receipt, documents: Array(101).fill({}) }, '打印文档数量无效'],
  [{ ...receipt, documents: ['x'.repeat(512 * 1024)] }, '打印任务过大'],
])('the job %.60o is refused', async (job, failure) => {
  await expect(executePrint(scope, job)).rejects.toThrow(failure)
  await expect(testPrinter(scope, 'poster')).rejects.toThrow('打印机用途无效')
})
