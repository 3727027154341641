import type { ServiceCategory } from '../api/catalogue'
import { matches } from '../common/lists/matches'

export const childrenOf = ({ children }: ServiceCategory): ServiceCategory[] => children ?? []

/** All categories of a tree as a list, each followed by those below it. */
export const allOf = (tree: readonly ServiceCategory[]): ServiceCategory[] =>
  tree.flatMap(category => [category, ...allOf(childrenOf(category))])

export const categoryLevel = ({ level, parent_id }: ServiceCategory) => Number(level) || (Number(parent_id) ? 2 : 1)

/** The ids of the categories above this one, the topmost first. */
export const idsAbove = ({ id, path }: ServiceCategory): number[] =>
  (path ?? '')
    .split(',')
    .map(Number)
    .filter(above => above > 0 && above !== id)

/** The categories that match the keyword, and those above them. Below a category only matching ones are kept. */
export function filterTree(tree: readonly ServiceCategory[], keyword: string): ServiceCategory[] {
  if (!keyword.trim()) return [...tree]
  return tree.flatMap(category => {
    const children = filterTree(childrenOf(category), keyword)
    return matches(keyword, category.category_name) || children.length ? [{ ...category, children }] : []
  })
}

/**
 * For example "上衣 → 衬衫"; empty for a category that isn't in the tree. `missing` names categories above it that the
 * tree lacks.
 */
export function categoryPath(
  tree: readonly ServiceCategory[],
  id: number,
  missing: (id: number) => string = () => '',
): string {
  const byId = new Map(allOf(tree).map(category => [Number(category.id), category]))
  const category = byId.get(Number(id))
  if (!category) return ''
  return [...idsAbove(category).map(above => byId.get(above)?.category_name ?? missing(above)), category.category_name]
    .filter(Boolean)
    .join(' → ')
}
