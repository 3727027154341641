import type { KnowledgeCategory, KnowledgeDocument } from '../../api/knowledge'
import type { SiteKind } from '../../api/stores'

const isPlatforms = ({ site_id }: { site_id: number }) => Number(site_id) === 0

/** The platform's categories named "操作手册", and those that lie below one. */
export function manualCategories(categories: KnowledgeCategory[]): KnowledgeCategory[] {
  const platform = new Map(categories.filter(isPlatforms).map(category => [category.id, category]))
  return [...platform.values()].filter(category => {
    const seen = new Set<KnowledgeCategory>()
    for (let next: KnowledgeCategory | undefined = category; next; next = platform.get(next.parent_id)) {
      if (next.name.includes('操作手册')) return true
      if (seen.has(next)) return false
      seen.add(next)
    }
    return false
  })
}

/** Comes as a list or as the JSON text of one; anything else names no kind of site. */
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
  isPlatforms(document) &&
  document.access_type === 'FREE' &&
  applicableEditions(document.applicable_editions).includes(siteKind)

const byTitle = new Intl.Collator('zh-CN')

export function filterArticles(articles: KnowledgeDocument[], keyword: string): KnowledgeDocument[] {
  const wanted = keyword.trim().toLocaleLowerCase('zh-CN')
  return articles
    .filter(({ title, summary, category_name }) =>
      [title, summary, category_name].join(' ').toLocaleLowerCase('zh-CN').includes(wanted),
    )
    .sort((one, other) => byTitle.compare(one.title, other.title))
}
