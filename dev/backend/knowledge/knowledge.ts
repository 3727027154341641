import type {
  KnowledgeAttachment,
  KnowledgeCategory,
  KnowledgeDocument,
  KnowledgeOptions,
} from '../../../renderer/api/knowledge'
import type { Account } from '../accounts/accounts'
import { anyone, pageOf, Refusal, type Routes } from '../frame'
import { trainingFilm } from './film'
import { pdf, type KnowledgeFile } from './files'
import { manual } from './manual'
import { materials } from './materials'
import { standingOf } from './orders'
import type { State } from '../state'

declare module '../state' {
  interface State {
    knowledge: KnowledgeRecord[]
  }
}

/** A document as it was published. Who can download it follows from the orders. */
export type KnowledgeRecord = Omit<KnowledgeDocument, Standing> & { category_id: number; files: KnowledgeFile[] }
type Standing = 'purchase_state' | 'pending_order_id' | 'has_access' | 'can_download' | 'category_name'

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
    files: [],
    document_type: 'ARTICLE',
    cover: '',
    version: '1.0',
    publish_time: now - 30 * 86_400,
    access_type: 'FREE',
    price: '0.00',
    can_preview: true,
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
      // The back-end sends this list either as it is or as its JSON text.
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
      files: [pdf('皮具护理进阶课程.pdf', 12, '皮具护理')],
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
    ...materials.map(material => ({ ...document, ...material })),
  ]
  state.knowledge = documents.map((document, at) => ({ ...document, id: at + 1 }))
}

const isManual = ({ category_id }: KnowledgeRecord) =>
  categories.some(({ id, parent_id }) => id === category_id && (id === manualCategory || parent_id === manualCategory))

export function knowledgeRoutes({ admin, app }: Routes, state: State) {
  // The operation help reads the same catalogue as the materials screen, and everybody has the help.
  admin.get('laundry/knowledge/catalog/options', anyone, ({ account }): KnowledgeOptions => ({
    stores: state.stores.filter(({ id }) => account.stores[id]),
    categories: categories.filter(({ site_id }) => !site_id || site_id === account.site_id),
    document_types: { ARTICLE: '图文', PDF: 'PDF 文档', VIDEO: '视频', SOP: '作业规范', FORM: '表单', ZIP: '资料包' },
    access_types: { FREE: '免费', PAID: '付费下载' },
  }))

  app.get('/videos/intake.webm', c => c.body(trainingFilm, 200, { 'content-type': 'video/webm' }))

  const visibleTo = (siteId: number) => state.knowledge.filter(({ site_id }) => !site_id || site_id === siteId)
  const documentOf = (account: Account, id: number) => {
    const document = visibleTo(account.site_id).find(document => document.id === id)
    if (!document) throw new Refusal('资料不存在或已下架')
    return document
  }
  const shown = ({ files, ...document }: KnowledgeRecord, site: number): KnowledgeDocument => {
    const standing = standingOf(state, site, document)
    const category_name = categories.find(({ id }) => id === document.category_id)?.name ?? ''
    return { ...document, ...standing, category_name, can_download: standing.has_access && files.length > 0 }
  }

  admin.get('laundry/knowledge/catalog', anyone, ({ account, query }) => {
    const found = visibleTo(account.site_id)
      .filter(({ category_id }) => !Number(query.category_id) || category_id === Number(query.category_id))
      .filter(({ document_type }) => !query.document_type || document_type === query.document_type)
      .filter(({ title, summary }) => `${title} ${summary}`.includes(query.keyword ?? ''))
      .filter(document => query.exclude_manual !== '1' || !isManual(document))
      .map(document => ({
        ...shown(document, account.site_id),
        content: undefined,
        preview_content: undefined,
      }))
    return pageOf(found, query)
  })
  admin.get('laundry/knowledge/access/:id', anyone, ({ account, id }) =>
    shown(documentOf(account, id), account.site_id),
  )
  admin.get('laundry/knowledge/access/:id/attachment', anyone, ({ account, id }): KnowledgeAttachment[] => {
    const document = documentOf(account, id)
    const { has_access } = standingOf(state, account.site_id, document)
    return document.files.map(({ name, attachment_type, isLocked, size }, at) => ({
      id: id * 10 + at,
      name,
      file_size: size,
      attachment_type,
      previewable: name.endsWith('.pdf'),
      downloadable: has_access && !isLocked,
    }))
  })
  const fileOf = (account: Account, id: number, attachmentId: number) => {
    const file = documentOf(account, id).files[attachmentId - id * 10]
    if (!file) throw new Refusal('附件不存在')
    return file
  }
  admin.get('laundry/knowledge/access/:id/attachment/:fileId/preview', anyone, ({ account, id, params }): File => {
    const file = fileOf(account, id, Number(params.fileId))
    return new File([file.bytes()], file.name, { type: 'application/pdf' })
  })
  admin.get('laundry/knowledge/access/:id/attachment/:fileId/download', anyone, ({ account, id, params }): File => {
    const file = fileOf(account, id, Number(params.fileId))
    const { has_access } = standingOf(state, account.site_id, documentOf(account, id))
    if (!has_access || file.isLocked) throw new Refusal('该附件当前不可下载')
    return new File([file.bytes()], file.name, { type: 'application/octet-stream' })
  })
}
