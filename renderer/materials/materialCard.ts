import { DataBoard, Document, FolderOpened, Grid, Tickets, VideoCamera } from '@element-plus/icons-vue'
import type { Component } from 'vue'
import type { KnowledgeAttachment, KnowledgeDocument } from '../api/knowledge'
import { dateOnly } from '../common/values/time'

type Tone = 'red' | 'orange' | 'green' | 'blue'

const tones: Record<string, Tone> = { PDF: 'red', VIDEO: 'orange', SOP: 'green', FORM: 'green' }
const icons: Record<string, Component> = {
  PDF: Tickets,
  VIDEO: VideoCamera,
  SOP: DataBoard,
  FORM: Grid,
  ZIP: FolderOpened,
}

/** What a document's card and its detail show. Both are made here, so that they can't contradict each other. */
export function toMaterial(row: KnowledgeDocument, types: Record<string, string>) {
  return {
    id: Number(row.id),
    title: row.title,
    category: row.category_name || '未分类',
    documentType: row.document_type,
    typeName: types[row.document_type] || row.document_type || '资料',
    tone: tones[row.document_type] ?? 'blue',
    icon: icons[row.document_type] ?? Document,
    publishedAt: dateOnly(row.publish_time),
    description: row.summary || '暂无资料简介',
    cover: row.cover || '',
    version: row.version || '1.0',
    accessType: row.access_type,
    price: row.price || '0.00',
    purchaseState: row.purchase_state,
    canPreview: Boolean(row.can_preview),
    hasAccess: Boolean(row.has_access),
    canDownload: Boolean(row.can_download),
    isRecommend: Number(row.is_recommend) === 1,
    raw: row,
  }
}

export type MaterialCard = ReturnType<typeof toMaterial>

export const canRequestDownload = (card: MaterialCard) =>
  card.canDownload ||
  (card.accessType === 'PAID' && !card.hasAccess && ['AVAILABLE', 'PENDING'].includes(card.purchaseState))

/** The download button's tooltip and label. */
export function downloadTexts(card: MaterialCard): { title: string; label: string } {
  if (card.purchaseState === 'PENDING') return { title: '继续支付后下载', label: `继续支付 ¥${card.price}` }
  if (card.accessType === 'PAID' && !card.hasAccess) {
    return { title: '购买下载权益后下载', label: `下载 ¥${card.price}` }
  }
  if (!card.canDownload) return { title: '该资料仅允许在线预览', label: '不可下载' }
  return { title: '下载资料附件', label: card.purchaseState === 'OWNED' ? '下载' : '免费下载' }
}

/** The price of the download; reading is always free. */
export function priceText(card: MaterialCard): string {
  if (card.purchaseState === 'OWNED') return '已购买，可下载'
  if (card.purchaseState === 'PENDING') return `待支付 ¥${card.price}`
  if (card.hasAccess) return '附件免费下载'
  return `${card.documentType === 'PDF' ? 'PDF 下载价' : '资料下载价'} ¥${card.price}`
}

export type SortBy = 'latest' | 'title' | 'type'

const { compare } = new Intl.Collator('zh-CN')

/** Sorts only the cards of the current page; equal ones keep their order. */
export function sorted(cards: readonly MaterialCard[], by: SortBy): MaterialCard[] {
  const order = {
    latest: (one: MaterialCard, other: MaterialCard) => (other.raw.publish_time || 0) - (one.raw.publish_time || 0),
    title: (one: MaterialCard, other: MaterialCard) => compare(one.title, other.title),
    type: (one: MaterialCard, other: MaterialCard) => compare(one.typeName, other.typeName),
  }
  return cards.toSorted(order[by])
}

export const attachmentTypeName = ({ attachment_type }: KnowledgeAttachment) =>
  ({ MAIN: '主文件', COVER: '封面附件' })[attachment_type] ?? '普通附件'

export const primaryAttachment = (attachments: readonly KnowledgeAttachment[]) =>
  attachments.find(({ attachment_type }) => attachment_type === 'MAIN') ??
  attachments.find(({ attachment_type }) => attachment_type !== 'COVER') ??
  attachments[0]

/** 1.0 MB, or whole kibibytes below that. */
export const fileSize = (bytes = 0) =>
  bytes >= 2 ** 20 ? `${(bytes / 2 ** 20).toFixed(1)} MB` : `${Math.max(1, Math.ceil(bytes / 1024))} KB`

export const unknownFailure = '资料数据加载失败，请检查网络后重试'
