import type { KnowledgeCategory } from '../api/knowledge'

/** The platform's categories named "操作手册", and those that lie below one: the help shows them, the library doesn't. */
export function manualCategories(categories: KnowledgeCategory[]): KnowledgeCategory[] {
  const platform = new Map(
    categories.filter(({ site_id }) => Number(site_id) === 0).map(category => [Number(category.id), category]),
  )
  return [...platform.values()].filter(category => {
    const seen = new Set<KnowledgeCategory>()
    for (let next: KnowledgeCategory | undefined = category; next; next = platform.get(Number(next.parent_id))) {
      if (next.name.includes('操作手册')) return true
      if (seen.has(next)) return false
      seen.add(next)
    }
    return false
  })
}
