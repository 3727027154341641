import type { KnowledgeDocument } from '../../api/knowledge'
import type { SiteKind } from '../../api/stores'
import { matches } from '../../common/lists/matches'

/** The kinds of site that an article is for. They come as a list or its JSON text; anything else counts as none. */
function applicableEditions(editions: unknown): unknown[] {
  if (typeof editions !== 'string') return Array.isArray(editions) ? editions : []
  try {
    const list: unknown = JSON.parse(editions)
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}

export const isManualArticle = (document: KnowledgeDocument, siteKind: SiteKind | null) =>
  siteKind !== null &&
  Number(document.site_id) === 0 &&
  document.access_type === 'FREE' &&
  applicableEditions(document.applicable_editions).includes(siteKind)

const byTitle = new Intl.Collator('zh-CN')

export function filterArticles(articles: KnowledgeDocument[], keyword: string): KnowledgeDocument[] {
  return articles
    .filter(({ title, summary, category_name }) => matches(keyword, [title, summary, category_name].join(' ')))
    .sort((one, other) => byTitle.compare(one.title, other.title))
}
