import type { KnowledgeCategory, KnowledgeDocument, KnowledgeOptions } from '../../../renderer/api/knowledge'
import { anyone, pageOf, Refusal, type Routes } from '../frame'
import type { State } from '../state'
import { manual } from './manual'

declare module '../state' {
  interface State {
    knowledge: KnowledgeRecord[]
  }
}

export type KnowledgeRecord = KnowledgeDocument & { category_id: number }

const manualCategory = 1
const categories: KnowledgeCategory[] = [
  { id: manualCategory, parent_id: 0, site_id: 0, name: '操作手册' },
  { id: 2, parent_id: manualCategory, site_id: 0, name: '收衣与取衣' },
  { id: 3, parent_id: manualCategory, site_id: 0, name: '会员与价格' },
  { id: 4, parent_id: manualCategory, site_id: 0, name: '工厂加工' },
  { id: 5, parent_id: 0, site_id: 0, name: '服务规范' },
  { id: 6, parent_id: 0, site_id: 0, name: '培训资料' },
  { id: 7, parent_id: 0, site_id: 102, name: '本店制度' },
]

export function seedKnowledge(state: State): void {
  const now = Math.floor(Date.now() / 1000)
  const document: Omit<KnowledgeRecord, 'id' | 'category_id' | 'title' | 'summary'> = {
    category_name: '',
    document_type: 'ARTICLE',
    cover: '',
    version: '1.0',
    publish_time: now - 30 * 86_400,
    access_type: 'FREE',
    price: '0.00',
    purchase_state: 'OWNED',
    pending_order_id: 0,
    can_preview: true,
    has_access: true,
    can_download: true,
    is_recommend: 0,
    site_id: 0,
    applicable_editions: ['SINGLE', 'CHAIN', 'FACTORY'],
    author: '平台运营组',
    publisher: '平台',
    content: '',
    preview_content: '',
  }
  const documents: Omit<KnowledgeRecord, 'id'>[] = [
    ...manual.map(({ editions, ...article }) => ({
      ...document,
      ...article,
      applicable_editions: JSON.stringify(editions),
    })),
    {
      ...document,
      category_id: 5,
      title: '衣物收取检查规范',
      summary: '收衣时逐项检查的要点与话术。',
      is_recommend: 1,
      content: '<p>逐件检查口袋、纽扣、拉链与污渍，并当面告知顾客。</p>',
    },
    {
      ...document,
      category_id: 6,
      title: '皮具护理进阶课程',
      summary: '皮具清洁、补色与养护的完整流程。',
      document_type: 'PDF',
      access_type: 'PAID',
      price: '68.00',
      purchase_state: 'AVAILABLE',
      has_access: false,
      can_download: false,
      preview_content: '<p>本课程共十二讲，在线查看免费。</p>',
    },
    {
      ...document,
      category_id: 7,
      site_id: 102,
      title: '连锁门店交接班制度',
      summary: '早晚班交接的现金与衣物清点。',
      content: '<p>交班前清点现金、待取衣物与未付订单。</p>',
    },
  ]
  state.knowledge = documents.map((document, at) => ({
    ...document,
    id: at + 1,
    category_name: categories.find(({ id }) => id === document.category_id)?.name ?? '',
  }))
}

const isManual = ({ category_id }: KnowledgeRecord) =>
  categories.some(({ id, parent_id }) => id === category_id && (id === manualCategory || parent_id === manualCategory))

export function knowledgeRoutes({ admin }: Routes, state: State) {
  // The operation help reads the same catalogue as the materials screen, and everybody has the help.
  admin.get('laundry/knowledge/catalog/options', anyone, ({ account }): KnowledgeOptions => ({
    stores: state.stores.filter(({ id }) => account.stores[id]),
    categories: categories.filter(({ site_id }) => !site_id || site_id === account.site_id),
    document_types: { ARTICLE: '图文', PDF: 'PDF 文档', VIDEO: '视频', SOP: '作业规范', FORM: '表单', ZIP: '资料包' },
    access_types: { FREE: '免费', PAID: '付费下载' },
  }))

  const visibleTo = (siteId: number) => state.knowledge.filter(({ site_id }) => !site_id || site_id === siteId)

  admin.get('laundry/knowledge/catalog', anyone, ({ account, query }) => {
    const found = visibleTo(account.site_id)
      .filter(({ category_id }) => !Number(query.category_id) || category_id === Number(query.category_id))
      .filter(({ document_type }) => !query.document_type || document_type === query.document_type)
      .filter(({ title, summary }) => `${title} ${summary}`.includes(query.keyword ?? ''))
      .filter(document => query.exclude_manual !== '1' || !isManual(document))
      .map(document => ({ ...document, content: undefined, preview_content: undefined }))
    return pageOf(found, query)
  })
  admin.get('laundry/knowledge/access/:id', anyone, ({ account, id }) => {
    const document = visibleTo(account.site_id).find(document => document.id === id)
    if (!document) throw new Refusal('资料不存在或已下架')
    return document
  })
}
