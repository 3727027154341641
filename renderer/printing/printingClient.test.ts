// @vitest-environment happy-dom
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { reactive } from 'vue'
import type { PrintTemplateCode } from '../../bridge/desktop-api'
import { addPrintLog, getItemPrintData, getOrderPrintData } from '../api/printing'
import { isSaid, remind } from '../common/reminders/remind'
import { autoPrintGarmentTag, autoPrintOrder } from './autoPrint'
import { papersOf } from './owedPapers'
import { printEnvelope } from './printEnvelope'
import { printBridgeRestartMessage, printConfigChangedEvent, printScope, saveLocalPrintConfig } from './printingClient'
import { role, testComputer } from './testComputer'

vi.mock('../api/printing')

const scope = printScope(1, 2)
const envelope = (template_code: PrintTemplateCode, garments: number[] = []) => ({
  template_code,
  order_id: 7,
  documents: garments.map(order_item_id => ({ order_item_id })),
})
const reported = () => vi.mocked(addPrintLog).mock.calls.map(([report]) => report)

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(getOrderPrintData).mockImplementation(async (_, template) => envelope(template, [71]))
  vi.mocked(getItemPrintData).mockImplementation(async (_, template) => envelope(template, [71]))
})

describe('after an order', () => {
  const off = role({ enabled: false })
  const byHand = role({ autoPrint: false })
  const none = role({ deviceName: '' })
  const gone = role({ deviceName: 'Zebra' })

  test.each([
    { receipt: off, washLabel: off, says: ['打印机已停用', '打印机已停用'], does: ['read'] },
    { receipt: none, washLabel: byHand, says: ['尚未配置打印机', '已关闭自动打印'], does: ['read'] },
    {
      receipt: gone,
      washLabel: byHand,
      says: ['系统中未检测到已配置打印机', '已关闭自动打印'],
      does: ['read', 'list'],
    },
    {
      receipt: gone,
      washLabel: role(),
      says: ['系统中未检测到已配置打印机', '打印成功'],
      does: ['read', 'list', 'WASH_LABEL'],
    },
    {
      receipt: role(),
      washLabel: role(),
      says: ['打印成功', '打印成功'],
      does: ['read', 'list', 'ORDER_RECEIPT', 'WASH_LABEL'],
    },
  ])('it says $says', async ({ receipt, washLabel, says, does }) => {
    const { done } = testComputer({ receipt, washLabel })
    const outcomes = await autoPrintOrder(7, 1, 2)
    expect(outcomes.map(({ message }) => message)).toEqual(says)
    expect(outcomes.map(({ attempted }) => attempted)).toEqual(says.map(text => text === '打印成功'))
    expect(outcomes.every(({ success }) => success)).toBe(true)
    expect(done).toEqual(does)
  })

  test('a receipt that fails is reported, and the labels are printed all the same', async () => {
    const { desktop } = testComputer()
    desktop.executePrint = async (_, { templateCode }) =>
      templateCode === 'ORDER_RECEIPT'
        ? { success: false, deviceName: 'XP-58', copies: 2, error: '缺纸' }
        : { success: true, deviceName: 'XP-58', copies: 2 }
    expect(await autoPrintOrder(7, 1, 2)).toMatchObject([
      { templateCode: 'ORDER_RECEIPT', attempted: true, success: false, message: '缺纸' },
      { templateCode: 'WASH_LABEL', attempted: true, success: true },
    ])

    vi.mocked(getOrderPrintData).mockRejectedValueOnce(new Error('订单不存在'))
    expect(await autoPrintOrder(7, 1, 2)).toMatchObject([
      { attempted: true, success: false, message: '订单不存在' },
      {},
    ])
  })

  test('a receipt printer that hangs doesn’t hold up the labels', async () => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const { desktop, done } = testComputer()
    const { executePrint } = desktop
    desktop.executePrint = (place, job) =>
      job.templateCode === 'ORDER_RECEIPT' ? new Promise(() => {}) : executePrint(place, job)
    void autoPrintOrder(7, 1, 2)
    await vi.advanceTimersByTimeAsync(5000)
    expect(done).toContain('WASH_LABEL')
  })

  test('if the settings can’t be read, nothing is printed', async () => {
    const { desktop, done } = testComputer()
    desktop.readPrintConfig = () => Promise.reject(new Error('本地打印配置损坏'))
    await expect(autoPrintOrder(7, 1, 2)).rejects.toThrow('本地打印配置损坏')
    window.desktop = undefined
    await expect(autoPrintGarmentTag(71, 1, 2)).rejects.toThrow(printBridgeRestartMessage)
    expect(done).toEqual([])
  })
})

test('a reminder of missing labels stays until the last of them is printed', async () => {
  const { desktop } = testComputer({ receipt: role({ enabled: false }) })
  const { executePrint } = desktop
  const labels = (...garments: number[]) => ({ ...envelope('WASH_LABEL', garments), order_id: 8 })
  vi.mocked(getOrderPrintData).mockResolvedValue(labels(81, 82))
  desktop.executePrint = () => Promise.reject(new Error('缺纸'))
  await autoPrintOrder(8, 1, 2)
  remind('自动打印失败', { about: papersOf(8) })

  desktop.executePrint = executePrint
  await printEnvelope(scope, labels(82))
  expect(isSaid(papersOf(8))).toBe(true)
  await printEnvelope(scope, labels(81))
  expect(isSaid(papersOf(8))).toBe(false)
})

test('a racked garment gets its tag', async () => {
  testComputer({ receipt: role({ enabled: false }) })
  expect(await autoPrintGarmentTag(71, 1, 2)).toEqual({
    templateCode: 'GARMENT_TAG',
    attempted: true,
    success: true,
    message: '打印成功',
  })
  expect(reported()).toMatchObject([{ order_item_id: 71, template_code: 'GARMENT_TAG' }])
})

describe('the print log', () => {
  test('gets a record for each document, and if it refuses one, the print still succeeds', async () => {
    testComputer()
    vi.mocked(addPrintLog).mockRejectedValue(new Error('无权限'))
    const labels = reactive(envelope('WASH_LABEL', [71, 72, 73]))
    expect(await printEnvelope(scope, labels)).toEqual({ success: true, deviceName: 'XP-58', copies: 2 })
    const record = { order_id: 7, template_code: 'WASH_LABEL', device_name: 'XP-58', copies: 2, status: 'SUCCESS' }
    expect(reported()).toEqual([71, 72, 73].map(order_item_id => ({ ...record, order_item_id, error_message: '' })))
  })

  test('doesn’t hold up the next print', async () => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    testComputer()
    vi.mocked(addPrintLog).mockReturnValue(new Promise(() => {}))
    const printing = printEnvelope(scope, envelope('WASH_LABEL', [71]))
    await vi.advanceTimersByTimeAsync(2000)
    expect(await printing).toMatchObject({ success: true })
  })

  test('shows which parts of a large order were printed', async () => {
    const { desktop } = testComputer()
    const portions: number[] = []
    desktop.executePrint = async (_, { documents }) => {
      portions.push(documents.length)
      return { success: portions.length < 2, deviceName: 'XP-58', copies: 1 }
    }
    const garments = Array.from({ length: 230 }, (_, index) => index + 1)
    expect(await printEnvelope(scope, envelope('WASH_LABEL', garments))).toMatchObject({ success: false })
    expect(portions).toEqual([100, 100])
    expect(reported().filter(({ status }) => status === 'SUCCESS')).toHaveLength(100)
    expect(reported().map(({ order_item_id }) => order_item_id)).toEqual(garments)
  })

  test('also shows a print that the computer refused, with the chosen printer', async () => {
    const { desktop } = testComputer({ receipt: role({ deviceName: 'Zebra', copies: 3 }) })
    desktop.executePrint = () => Promise.reject(new Error('打印文档数量无效'))
    const failed = { success: false, deviceName: 'Zebra', copies: 3, error: '打印文档数量无效' }
    expect(await printEnvelope(scope, envelope('ORDER_RECEIPT'))).toEqual(failed)
    expect(reported()).toEqual([
      {
        order_id: 7,
        order_item_id: 0,
        template_code: 'ORDER_RECEIPT',
        device_name: 'Zebra',
        copies: 3,
        status: 'FAILED',
        error_message: '打印文档数量无效',
      },
    ])
  })

  test('gets no record if the settings can’t be read either', async () => {
    const { desktop } = testComputer()
    const refuse = () => Promise.reject(new Error('本地打印配置损坏'))
    Object.assign(desktop, { executePrint: refuse, readPrintConfig: refuse })
    await expect(printEnvelope(scope, envelope('ORDER_RECEIPT'))).rejects.toThrow('本地打印配置损坏')
    expect(reported()).toEqual([])
  })
})

describe('saved settings', () => {
  const config = {
    version: 1 as const,
    receipt: role({ deviceName: ' Zebra ' }),
    washLabel: role(),
    garmentTag: role(),
  }

  test('are read back as they were stored, and announced', async () => {
    testComputer()
    const changed = vi.fn()
    window.addEventListener(printConfigChangedEvent, changed, { once: true })
    expect(await saveLocalPrintConfig(scope, reactive(config))).toMatchObject({ receipt: { deviceName: 'Zebra' } })
    expect(changed.mock.calls).toMatchObject([[{ detail: scope }]])
  })

  test('that come back different count as not saved', async () => {
    const { desktop } = testComputer()
    const changed = vi.fn()
    window.addEventListener(printConfigChangedEvent, changed)
    desktop.readPrintConfig = async () => ({ ...config, garmentTag: role({ showPrice: false }) })
    await expect(saveLocalPrintConfig(scope, config)).rejects.toThrow('本机打印配置写入后校验失败，请重试')
    window.removeEventListener(printConfigChangedEvent, changed)
    expect(changed).not.toHaveBeenCalled()
  })
})
