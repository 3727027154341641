import type { ServiceCategory, ServiceCategoryWrite } from '../../../renderer/api/catalogue'
import { type Call, Refusal, type Routes } from '../frame'
import { usesOf } from '../marketing/sales'
import type { State } from '../state'
import { type Catalogue, catalogueOf, categoriesTo, type Category, inOrder } from './catalogue'
import { freeName, nextId } from './upkeep'

export function categoryRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/service/category', 'laundry_service_category_list', ({ account }) =>
    categoryTree(catalogueOf(state, account.site_id).categories),
  )
  admin.post(
    'laundry/service/category',
    'laundry_service_category_add',
    ({ account, body }: Call<ServiceCategoryWrite>) => {
      const catalogue = catalogueOf(state, account.site_id)
      const level = levelBelow(catalogue, body.parent_id)
      level.push({ ...facts(body, level), id: nextId(catalogue), children: [] })
    },
  )
  admin.put(
    'laundry/service/category/:id',
    'laundry_service_category_edit',
    ({ account, id, body }: Call<ServiceCategoryWrite>) => {
      const catalogue = catalogueOf(state, account.site_id)
      const { category, siblings } = placeOf(catalogue, id)
      const level = levelBelow(catalogue, body.parent_id)
      if (level !== siblings && body.parent_id && (category.children.length || body.parent_id === id)) {
        throw new Refusal('最多可添加二级分类，请先移走子分类')
      }
      const written = facts(
        body,
        level.filter(one => one !== category),
      )
      Object.assign(category, written)
      if (level === siblings) return
      siblings.splice(siblings.indexOf(category), 1)
      level.push(category)
    },
  )
  admin.del('laundry/service/category/:id', 'laundry_service_category_delete', ({ account, id }) => {
    const catalogue = catalogueOf(state, account.site_id)
    const { category, siblings } = placeOf(catalogue, id)
    if (siblings === catalogue.categories) throw new Refusal('一级分类不允许删除')
    if (category.children.length || catalogue.services.some(({ category_id }) => category_id === id)) {
      throw new Refusal('分类下存在子分类或服务项目，不能删除')
    }
    // Extras, coupons and cards that are only for this category would fit no garment any more.
    const ofSite = <Row extends { site_id: number }>(rows: Row[]) =>
      rows.filter(({ site_id }) => site_id === account.site_id)
    const isNamed =
      catalogue.extras.some(({ relations }) =>
        relations.some(({ target_type, target_id }) => target_type === 'category' && target_id === id),
      ) ||
      ofSite(state.coupons).some(({ categories }) => categories.includes(id)) ||
      ofSite(state.activities).some(activity => usesOf(state, activity)[id])
    if (isNamed) throw new Refusal('分类已被附加服务、优惠券或卡项引用，不能删除')
    siblings.splice(siblings.indexOf(category), 1)
  })
}

export const categoryTree = (categories: Category[], above: Category[] = []): ServiceCategory[] =>
  inOrder(categories).map(category => ({
    ...category,
    parent_id: above.at(-1)?.id ?? 0,
    level: above.length + 1,
    path: above.map(({ id }) => id).join(),
    children: categoryTree(category.children, [...above, category]),
  }))

function placeOf({ categories }: Catalogue, id: number) {
  const [category, parent] = categoriesTo(categories, id).reverse()
  if (!category) throw new Refusal('分类不存在或已删除', 404)
  return { category, siblings: parent?.children ?? categories }
}

function levelBelow({ categories }: Catalogue, parentId: number): Category[] {
  if (!parentId) return categories
  const parent = categories.find(({ id }) => id === parentId)
  if (!parent) throw new Refusal('最多可添加二级分类')
  return parent.children
}

const facts = ({ category_name, icon, description, sort, status }: ServiceCategoryWrite, siblings: Category[]) => ({
  category_name: freeName(
    category_name,
    siblings.map(one => one.category_name),
  ),
  icon,
  description,
  sort,
  status,
})
