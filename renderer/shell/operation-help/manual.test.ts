import { expect, test } from 'vitest'
import type { KnowledgeDocument } from '../../api/knowledge'
import { manualCategories } from '../../common/manualCategories'
import { filterArticles, isManualArticle } from './manual'

test('the manual consists of the platform’s manual categories, and all that lie below them', () => {
  const category = (id: number, name: string, parent_id = 0, site_id = 0) => ({ id, name, parent_id, site_id })
  const categories = [
    category(1, '门店操作手册'),
    category(2, '收衣', 1),
    category(3, '大衣', 2),
    category(4, '海报'),
    category(5, '操作手册', 0, 7),
    category(6, '自有资料下的平台分类', 5),
    category(7, '互为上级', 8),
    category(8, '互为上级', 7),
  ]
  expect(manualCategories(categories).map(({ id }) => id)).toEqual([1, 2, 3])
})

const article = (fields: Partial<KnowledgeDocument>) =>
  ({
    title: '会员添加',
    summary: '',
    category_name: '',
    site_id: 0,
    access_type: 'FREE',
    applicable_editions: ['CHAIN'],
    ...fields,
  }) as KnowledgeDocument

test.each([
  { fields: {}, belongs: true },
  { fields: { applicable_editions: '["SINGLE","CHAIN"]' }, belongs: true },
  { fields: { applicable_editions: 'CHAIN' }, belongs: false },
  { fields: { applicable_editions: ['FACTORY'] as const }, belongs: false },
  { fields: { access_type: 'PAID' }, belongs: false },
  { fields: { site_id: 7 }, belongs: false },
])('an article with $fields belongs to a chain’s manual: $belongs', ({ fields, belongs }) => {
  expect(isManualArticle(article(fields as Partial<KnowledgeDocument>), 'CHAIN')).toBe(belongs)
  expect(isManualArticle(article(fields as Partial<KnowledgeDocument>), null)).toBe(false)
})

test('the filter looks at title, summary and category, and sorts by title', () => {
  const articles = [
    article({ title: '收衣开单', summary: 'POS 收款' }),
    article({ title: '订单上挂', category_name: 'Pos' }),
    article({ title: '价格' }),
  ]
  expect(filterArticles(articles, ' pos ').map(({ title }) => title)).toEqual(['订单上挂', '收衣开单'])
})
