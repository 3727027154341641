// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { PrintDataEnvelope } from '../../api/printing'
import { printScope } from '../printingClient'
import { role, testComputer } from '../testComputer'
import { amountText, garmentText, mobileText, notesText, rackText, storeText } from './documentTexts'
import { usePrintPreview } from './usePrintPreview'

vi.mock('../garmentQrImage', () => ({ garmentQrImage: async (payload: string) => `picture of ${payload}` }))

const envelope = (template_code: PrintDataEnvelope['template_code'], codes: string[]): PrintDataEnvelope => ({
  template_code,
  order_id: 7,
  documents: codes.map((qr_payload, index) => ({ order_item_id: index + 1, qr_payload })),
})

const openPreview = (shown: PrintDataEnvelope) => effectScope().run(() => usePrintPreview(shown, printScope(1, 2)))!

test('garments are chosen one by one, receipts print whole', async () => {
  testComputer()
  const labels = openPreview(envelope('WASH_LABEL', ['A', '', 'C']))
  await vi.waitFor(() => expect(labels.printer.data).toEqual(role()))
  expect(labels.documents.map(({ code }) => code)).toEqual(['picture of A', '', 'picture of C'])
  expect(labels.chosen).toHaveLength(3)
  labels.chosenKeys = labels.chosenKeys.slice(1)
  expect(labels.chosen).toMatchObject([{ order_item_id: 2 }, { order_item_id: 3 }])

  const receipts = openPreview(envelope('ORDER_RECEIPT', ['', '']))
  receipts.chosenKeys = []
  expect(receipts.chosen).toHaveLength(2)
})

test('garments that share a key are dropped together', () => {
  testComputer()
  const twins = envelope('WASH_LABEL', ['A', 'B'])
  twins.documents.forEach(document => (document.document_key = 'twin'))
  const preview = openPreview(twins)
  expect(preview.chosen).toHaveLength(2)
  // Clearing one box removes the key that both garments share.
  preview.chosenKeys = preview.chosenKeys.slice(1)
  expect(preview.chosen).toEqual([])
})

test.each([
  [amountText(undefined), '¥0.00'],
  [amountText('8.500'), '¥8.50'],
  [mobileText(' 13800138000 '), '138****8000'],
  [mobileText('1234567'), '1234567'],
  [mobileText(''), '—'],
  [storeText({ store: { store_name: '滨江店', store_short_name: ' ' } }), '滨江店'],
  [rackText({ rack: { conveyor_name: '一号线', slot_code: 'CS1-000088' } }), '一号线-CS1-088'],
  [rackText({}), '未分配'],
  [garmentText({ item: { service_name: '大衣', variant_name: '长款', color: '驼色' } }, '｜'), '大衣｜驼色'],
  [notesText({ item: { care: ['低温'], defects: ['磨损', ' '], remark: '加急' } }), '磨损、低温、加急'],
])('the preview reads %s', (text, expected) => expect(text).toBe(expected))
