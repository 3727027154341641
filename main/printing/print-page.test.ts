import { Window } from 'happy-dom'
import { expect, test } from 'vitest'
import { defaultPrintConfig } from '../../bridge/default-print-config'
import type { PrintTemplateCode } from '../../bridge/desktop-api'
import { normalizeJob } from './print-job'
import { renderPage } from './print-page'
import { sideMargin } from './print-style'

const order = {
  order_no: 'LD1',
  customer_name: '王女士',
  customer_mobile: '13800138000',
  received_at: new Date(2026, 0, 15, 0, 5, 9).getTime() / 1000,
  store: { store_name: '澄岚净舍滨江店', store_short_name: '滨江店' },
}
const receipt = {
  ...order,
  items: [{ service_name: '大衣', wash_method_name: '干洗', final_price: '68.00' }, { service_name: '围巾' }],
  item_count: 2,
  total_amount: '68.00',
}
const garment = {
  ...order,
  item_code: 'LI8X4K',
  qr_payload: ' l1:a7:li8x4k ',
  pickup_code: 'A08',
  pay_status: 'PARTIAL_REFUND',
  payable_amount: '70.00',
  item: {
    service_name: '大衣',
    variant_name: ' ',
    wash_method_name: '干洗',
    color: '驼色',
    final_price: '68.00',
    care: ['低温'],
    defects: [' 缺扣 ', ''],
    remark: '急',
  },
  rack: { conveyor_name: '一号线', slot_code: 'CS1-000088' },
}

const { washLabel: shown } = defaultPrintConfig()
const hidden = { ...shown, showPrice: false, showMobile: false }

async function print(templateCode: PrintTemplateCode, documents: unknown[], settings = shown) {
  const { document } = new Window()
  document.write(await renderPage(normalizeJob({ templateCode, documents }), settings))
  return document
}

/** The text that a person reads on the print, line by line; a rule is written as dashes. */
async function read(...job: Parameters<typeof print>) {
  const lines = (await print(...job)).querySelectorAll('h1, p, hr, .code > b')
  return Array.from(lines, ({ tagName, textContent }) =>
    tagName === 'HR' ? '--' : textContent.replace(/\s+/g, ' ').trim(),
  )
}

test('a receipt', async () => {
  const closing = ['--', '请妥善保管取衣凭证。']
  expect(await read('ORDER_RECEIPT', [receipt])).toEqual([
    ...['澄岚净舍滨江店', '洗衣编号：LD1', '姓名：王女士', '手机：138****8000', '--'],
    ...['大衣 干洗 ¥68.00', '围巾 ¥0.00', '--'],
    ...['衣物件数：2', '总计：¥68.00', '收衣日期：2026/1/15 00:05:09', ...closing],
  ])
  expect(await read('ORDER_RECEIPT', [receipt, { items: 'none', store: null }], hidden)).toEqual([
    ...['澄岚净舍滨江店', '洗衣编号：LD1', '姓名：王女士', '--', '大衣 干洗', '围巾', '--'],
    ...['衣物件数：2', '收衣日期：2026/1/15 00:05:09', ...closing],
    ...['洗护门店', '洗衣编号：', '姓名：', '--', '--', '衣物件数：', '收衣日期：-', ...closing],
  ])
})

test('a wash label', async () => {
  expect(await read('WASH_LABEL', [garment])).toEqual([
    '滨江店',
    'A08LI8X4K，王女士，138****8000',
    '大衣|干洗|驼色 ［“低温”，“缺扣”，“急”］ ¥68.00',
    '部分退款|2026/1/15 00:05:09',
  ])
  const bare = {
    ...garment,
    store: {},
    pickup_code: '',
    item_position: 3,
    item: null,
    pay_status: 'NEW',
    received_at: 0,
  }
  expect(await read('WASH_LABEL', [bare], hidden)).toEqual(['洗护门店', '3LI8X4K，王女士', '', 'NEW|-'])
})

test('a garment tag', async () => {
  expect(await read('GARMENT_TAG', [garment])).toEqual([
    ...['编号：LI8X4K', '衣物：大衣 干洗 驼色', '挂点：一号线-CS1-088¥68.00', '客户：王女士 138****8000'],
  ])
  const { item_code, qr_payload, payable_amount } = garment
  const elsewhere = { item_code, qr_payload, payable_amount, rack: { slot_no: 12 }, customer_mobile: '+8613800138000' }
  expect(await read('GARMENT_TAG', [elsewhere, { ...garment, rack: 'none' }])).toEqual([
    ...['编号：LI8X4K', '衣物：—', '挂点：12¥70.00', '客户：+8613800138000'],
    ...['编号：LI8X4K', '衣物：大衣 干洗 驼色', '挂点：未分配¥68.00', '客户：王女士 138****8000'],
  ])
  expect((await read('GARMENT_TAG', [elsewhere], hidden)).slice(2)).toEqual(['挂点：12', '客户：—'])
})

test('no text from outside becomes part of the page', async () => {
  const text = `</p><img src="x" onerror='alert(1)'>&amp;`
  const names = {
    ...garment,
    customer_name: text,
    item: { service_name: { text }, remark: text },
    rack: { slot_no: text },
  }
  for (const template of ['ORDER_RECEIPT', 'WASH_LABEL', 'GARMENT_TAG'] as const) {
    const page = await print(template, [names])
    expect(page.body.textContent).toContain(text)
    expect(page.querySelectorAll('[onerror]')).toHaveLength(0)
  }
})

test.each([
  ...['L1:0A:LI1', 'L1:A:XI1', 'L1:A:LI', 'L1:A:LI1:2', 'L1:A:LI 1', 'L1:A:LI-1', undefined],
  `L1:A:LI${'1'.repeat(61)}`,
])('one label with the code %s keeps the whole job from being printed', async qr_payload => {
  await expect(print('WASH_LABEL', [garment, { ...garment, qr_payload }])).rejects.toThrow('衣物二维码数据无效')
})

test.each([
  { paper: 58, printable: 48 },
  { paper: 57.5, printable: 48 },
  { paper: 80, printable: 72 },
  { paper: 48, printable: 42 },
  { paper: 210, printable: 204 },
])('on paper of $paper mm a receipt takes $printable mm', ({ paper, printable }) => {
  expect(paper - 2 * sideMargin(paper)).toBe(printable)
})
