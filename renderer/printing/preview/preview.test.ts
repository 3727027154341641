// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import type { PrintDataEnvelope } from '../../api/printing'
import { printScope } from '../printing-client'
import { role, testComputer } from '../testComputer'
import { amountText, garmentText, mobileText, notesText, rackText, storeText } from './documentTexts'
import { usePrintPreview, type PreviewSource } from './usePrintPreview'

vi.mock('../garmentQrImage', () => ({ garmentQrImage: async (payload: string) => `picture of ${payload}` }))

const envelope = (template_code: PrintDataEnvelope['template_code'], codes: string[]): PrintDataEnvelope => ({
  template_code,
  order_id: 7,
  documents: codes.map((qr_payload, index) => ({ order_item_id: index + 1, qr_payload })),
})

function openPreview(first: PrintDataEnvelope) {
  const source: PreviewSource = reactive({ open: true, envelope: first, scope: printScope(1, 2) })
  return { source, ...effectScope().run(() => usePrintPreview(() => source))! }
}

test('garments are chosen one by one, receipts print whole', async () => {
  testComputer()
  const { source, printer, documents, chosenKeys, chosenDocuments } = openPreview(
    envelope('WASH_LABEL', ['A', '', 'C']),
  )
  await vi.waitFor(() => expect(printer.value).toEqual(role()))
  expect(documents.value.map(({ code }) => code)).toEqual(['picture of A', '', 'picture of C'])
  expect(chosenDocuments.value).toHaveLength(3)
  chosenKeys.value = chosenKeys.value.slice(1)
  expect(chosenDocuments.value).toMatchObject([{ order_item_id: 2 }, { order_item_id: 3 }])

  source.envelope = envelope('ORDER_RECEIPT', ['', ''])
  await vi.waitFor(() => expect(printer.value).toEqual(role()))
  chosenKeys.value = []
  expect(chosenDocuments.value).toHaveLength(2)
})

test('garments that share a key are dropped together', async () => {
  testComputer()
  const twins = envelope('WASH_LABEL', ['A', 'B'])
  twins.documents.forEach(document => (document.document_key = 'twin'))
  const { chosenKeys, chosenDocuments } = openPreview(twins)
  expect(chosenDocuments.value).toHaveLength(2)
  // A box that is cleared takes its key out once.
  chosenKeys.value = chosenKeys.value.slice(1)
  expect(chosenDocuments.value).toEqual([])
})

test('the former print’s settings never show beside the next one’s garments', async () => {
  const { desktop } = testComputer({ garmentTag: role({ deviceName: 'Zebra' }) })
  const read = desktop.readPrintConfig
  let answerFirst = () => {}
  const answered = new Promise<void>(resolve => (answerFirst = resolve))
  desktop.readPrintConfig = scope => answered.then(() => read(scope))
  const { source, printer, documents } = openPreview(envelope('WASH_LABEL', ['A']))

  desktop.readPrintConfig = read
  source.envelope = envelope('GARMENT_TAG', ['B'])
  await vi.waitFor(() => expect(printer.value?.deviceName).toBe('Zebra'))
  answerFirst()
  await new Promise(resolve => setTimeout(resolve))
  expect(printer.value?.deviceName).toBe('Zebra')
  expect(documents.value).toMatchObject([{ code: 'picture of B' }])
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
