import { expect, test } from 'vitest'
import type { KnowledgeDocument } from '../api/knowledge'
import { canRequestDownload, downloadTexts, fileSize, priceText, sorted, toMaterial } from './materialCard'

const card = (row: Partial<KnowledgeDocument>) => toMaterial(row as KnowledgeDocument, { PDF: 'PDF 文档' })

test.each([
  [{ access_type: 'PAID', purchase_state: 'AVAILABLE', price: '68.00' }, '下载 ¥68.00', '资料下载价 ¥68.00', true],
  [{ access_type: 'PAID', purchase_state: 'PENDING', price: '68.00' }, '继续支付 ¥68.00', '待支付 ¥68.00', true],
  [
    { access_type: 'PAID', purchase_state: 'OWNED', has_access: true, can_download: true },
    '下载',
    '已购买，可下载',
    true,
  ],
  [
    { access_type: 'FREE', purchase_state: 'AVAILABLE', has_access: true, can_download: true },
    '免费下载',
    '附件免费下载',
    true,
  ],
  [{ access_type: 'FREE', purchase_state: 'AVAILABLE', has_access: true }, '不可下载', '附件免费下载', false],
] as const)('%j reads %s', (row, label, price, allowed) => {
  const shown = card(row)
  expect([downloadTexts(shown).label, priceText(shown), canRequestDownload(shown)]).toEqual([label, price, allowed])
})

test('what is missing has its words', () => {
  const { category, typeName, publishedAt, version, description } = card({ publish_time: 0 })
  expect([category, typeName, publishedAt, version, description]).toEqual([
    '未分类',
    '资料',
    '—',
    '1.0',
    '暂无资料简介',
  ])
  expect([card({ document_type: 'PDF' }).typeName, card({ document_type: 'NEW' }).typeName]).toEqual([
    'PDF 文档',
    'NEW',
  ])
})

test('the page is sorted, equal cards keep their order', () => {
  const cards = [
    card({ title: '丝绸', publish_time: 5 }),
    card({ title: '皮具' }),
    card({ title: '棉', publish_time: 9 }),
  ]
  expect(sorted(cards, 'latest').map(({ title }) => title)).toEqual(['棉', '丝绸', '皮具'])
  expect(sorted(cards, 'title').map(({ title }) => title)).toEqual(['棉', '皮具', '丝绸'])
  expect(sorted(cards, 'type')).toEqual(cards)
})

test.each([
  [0, '1 KB'],
  [2 ** 20 - 1, '1024 KB'],
  [2 ** 20, '1.0 MB'],
])('%i bytes are %s', (bytes, text) => expect(fileSize(bytes)).toBe(text))
