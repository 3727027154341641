import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PrintConfig, PrintTemplateCode } from '../bridge/desktop-api'
import { startProgram, type Program } from './program'
import { addVirtualPrinter, type VirtualPrinter } from './virtual-printer'

const scope = { server: 'https://laundry.example.com/adminapi/', siteId: 1, storeId: 2 }
const order = {
  order_no: 'LD202601150001',
  customer_name: '王女士',
  customer_mobile: '13800138000',
  received_at: 1768406709,
  store: { store_name: '澄岚净舍滨江店' },
}
const garment = (item_code: string) => ({
  ...order,
  item_code,
  qr_payload: `L1:VF7LDX:${item_code}`,
  pickup_code: 'A08',
  pay_status: 'PAID',
  item: {
    service_name: '羊毛大衣',
    wash_method_name: '干洗',
    color: '驼色',
    final_price: '68.00',
    defects: ['缺扣一粒'],
  },
  rack: { conveyor_name: '一号线', slot_code: 'CS1-000088' },
})

let program: Program
let receiptPrinter: VirtualPrinter
let labelPrinter: VirtualPrinter
beforeAll(async () => {
  const name = `flow-${process.pid}`
  receiptPrinter = await addVirtualPrinter(`${name}-receipt`)
  labelPrinter = await addVirtualPrinter(`${name}-label`)
  program = await startProgram({ as: 'chain-clerk' })
})
afterAll(async () => {
  await program?.stop()
  await receiptPrinter?.remove()
  await labelPrinter?.remove()
})

type PaperSize = Pick<PrintConfig['garmentTag'], 'paperWidthMm' | 'paperHeightMm'>

/** Saves the printers' settings, and returns the names of all printers. */
async function setPrinters(
  tagPaper: PaperSize,
  labelPaper: PaperSize = { paperWidthMm: 50, paperHeightMm: 30 },
): Promise<string[]> {
  const role = { enabled: true, autoPrint: true, copies: 1, showPrice: true, showMobile: true }
  const label = { ...role, deviceName: labelPrinter.name, ...labelPaper }
  const config: PrintConfig = {
    version: 1,
    receipt: { ...role, deviceName: receiptPrinter.name, copies: 2, paperWidthMm: 58, paperHeightMm: 200 },
    washLabel: label,
    garmentTag: { ...label, ...tagPaper },
  }
  return program.page.evaluate(
    async ([place, settings]) => {
      await window.desktop!.savePrintConfig(place, settings)
      return (await window.desktop!.listPrinters()).map(printer => printer.name)
    },
    [scope, config] as const,
  )
}

const print = (templateCode: PrintTemplateCode, documents: object[]) =>
  program.page.evaluate(([place, job]) => window.desktop!.executePrint(place, job), [
    scope,
    { templateCode, documents },
  ] as const)

test('each document is printed on its own printer, with the paper size that was set', async () => {
  const printers = await setPrinters({ paperWidthMm: 70, paperHeightMm: 40.5 })
  expect(printers).toEqual(expect.arrayContaining([receiptPrinter.name, labelPrinter.name]))

  const items = [{ service_name: '羊毛大衣', wash_method_name: '干洗', final_price: '68.00' }]
  const receipt = { ...order, items, item_count: 1, total_amount: '68.00' }
  expect(await print('ORDER_RECEIPT', [receipt])).toEqual({ success: true, deviceName: receiptPrinter.name, copies: 2 })
  expect(await receiptPrinter.nextPaper()).toMatchObject({
    width: expect.closeTo(58, 0),
    height: expect.closeTo(200, 0),
    copies: 2,
    texts: [
      expect.stringMatching(/澄岚净舍滨江店[^]*洗衣编号：LD202601150001[^]*羊毛大衣 干洗\s+¥68\.00[^]*总计：¥68\.00/),
    ],
  })

  expect(await print('WASH_LABEL', [garment('LI8X4K2M9P7Q'), garment('LI8X4K2M9P7R')])).toMatchObject({ success: true })
  const text = expect.stringMatching(
    /A08\s+LI8X4K2M9P7[QR]，\s+王女士，138\*{4}8000\s+羊毛大衣\|干洗\|驼色[^]*已付款\|2026/,
  )
  expect(await labelPrinter.nextPaper()).toMatchObject({
    width: expect.closeTo(50, 0),
    height: expect.closeTo(30, 0),
    texts: [text, text],
    codes: ['L1:VF7LDX:LI8X4K2M9P7Q', 'L1:VF7LDX:LI8X4K2M9P7R'],
  })

  expect(await print('GARMENT_TAG', [garment('LI8X4K2M9P7Q')])).toMatchObject({ success: true })
  expect(await labelPrinter.nextPaper()).toMatchObject({
    width: expect.closeTo(70, 0),
    height: expect.closeTo(40.5, 0),
    codes: ['L1:VF7LDX:LI8X4K2M9P7Q'],
    texts: [
      expect.stringMatching(
        /编号：LI8X4K2M9P7Q\s+衣物：羊毛大衣 干洗 驼色\s+挂点：一号线-CS1-088\s+¥68\.00\s+客户：王女士/,
      ),
    ],
  })
})

test('long texts leave a label on one page, and codes, numbers and prices are never cut off', async () => {
  const crowded = garment('LI8X4K2M9P7Q')
  crowded.store = { store_name: '澄岚净舍高端洗护连锁（滨江天地商业中心北区二层二零一八号）旗舰体验店' }
  crowded.item.service_name = '可拆卸毛领加厚防风长款连帽羽绒大衣'
  crowded.item.defects = Array(20).fill('左袖内侧有旧油渍，客户已知悉')
  const codes = ['L1:VF7LDX:LI8X4K2M9P7Q']
  const printed = async (template: PrintTemplateCode) => {
    expect(await print(template, [crowded])).toMatchObject({ success: true })
    return labelPrinter.nextPaper()
  }

  await setPrinters({ paperWidthMm: 50, paperHeightMm: 30 })
  expect(await printed('WASH_LABEL')).toMatchObject({ codes, texts: [expect.stringMatching(/王女士[^]*…\s+已付款/)] })
  const whole = /衣物：可拆卸[^…]*挂点：一号线-CS1-088\s+¥68\.00\s+客户：王女士\s+138\*{4}8000/
  expect(await printed('GARMENT_TAG')).toMatchObject({ codes, texts: [expect.stringMatching(whole)] })

  crowded.customer_name = '欧阳娜娜·阿卜杜热合曼（滨江天地公司前台代收）'
  const small = { paperWidthMm: 40, paperHeightMm: 20 }
  await setPrinters(small, small)
  const tag = /^LI8X4K2M9P7Q\s+可拆卸.*…\s+一号线-CS1-088\s+¥68\.00\s+欧阳娜娜.*…\s+138\*{4}8000\s*$/
  expect(await printed('GARMENT_TAG')).toMatchObject({ codes, texts: [expect.stringMatching(tag)] })
  const label = /LI8X4K2M9P7Q，\s+欧阳娜娜.*…，\s+138\*{4}8000\s+可拆卸.*…\s+已付款/
  expect(await printed('WASH_LABEL')).toMatchObject({ codes, texts: [expect.stringMatching(label)] })
})
