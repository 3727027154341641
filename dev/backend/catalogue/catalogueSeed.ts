import type { AttributeRecord } from '../../../renderer/api/catalogue'
import { yuan } from '../money'
import { garmentPicture } from '../photos/garmentPictures'
import type { State } from '../state'
import { assortment, colours, extras, otherAttributes, plans, type Section, sizes } from './assortment'
import type { Catalogue, Category, Price, Service, Variant } from './catalogue'

const washMethods = ['水洗', '干洗', '手洗', '单熨', '鞋靴清洗', '皮革养护']
const serviceLevels = ['标准洗护', '精致洗护', '奢品养护']

/** Variants that would cost more get no price, so the counter has some that it can't sell yet. */
const highestListPrice = 400

/** Sections for which a store has its own prices, as a factor for the site's price. */
const ownPrices: Record<number, Record<string, number>> = { 22: { 大衣: 1.15, 羽绒棉服: 1.15 }, 23: { 衬衫: 0.9 } }
const notSold: Record<number, string[]> = { 23: ['皮衣皮草', '礼服婚纱'] }

export function seedCatalogues(state: State): void {
  const chain = seedCatalogue([21, 22, 23])
  addPriceWithoutMethod(chain)
  state.catalogues = new Map([
    [101, seedCatalogue([11])],
    [102, chain],
    // The factory's services have the same names, but ids of their own.
    [103, seedCatalogue([], 1, 50_000)],
  ])
}

const defaults = { description: '', sort: 0, status: 1 }

/** Adds an old price without a wash method, from the time when there were no methods. */
function addPriceWithoutMethod({ services }: Catalogue): void {
  const [variant] = services.find(({ service_name }) => service_name === '棉睡衣')?.variants ?? []
  const [rule] = variant?.prices ?? []
  if (rule) variant?.prices.push({ ...rule, id: 1, wash_method_id: 0, is_default: 0 })
}

/** A catalogue of some 300 services. For measurements it can be repeated: 17 times make 5,000. */
export function seedCatalogue(stores: number[], times = 1, firstId = 1000): Catalogue {
  const categories = Object.entries(assortment).map(([category_name, sections], at): Category => ({
    id: at + 1,
    category_name,
    icon: '',
    ...defaults,
    children: sections.map(({ name }, below) => ({
      id: (at + 1) * 100 + below + 1,
      category_name: name,
      icon: '',
      ...defaults,
      children: [],
    })),
  }))
  const idOf = (name: string) => categoryId(categories, name)

  let lastId = firstId
  const nextId = () => ++lastId
  const sections = Object.values(assortment).flat()
  const rounds = Array.from({ length: times }, (_, round) => (round ? ` ${round + 1}` : ''))
  return {
    categories,
    washMethods: washMethods.map((method_name, at) => ({ id: at + 1, method_name, ...defaults })),
    serviceLevels: serviceLevels.map((level_name, at) => ({ id: at + 1, level_name, ...defaults })),
    services: rounds.flatMap(suffix =>
      sections.flatMap(section => {
        const category_id = idOf(section.name)
        return section.services.split(', ').map((entry, at): Service => {
          const [, name = '', price, listed] = /^(.+) (\d+)(?:\/(\d+))?$/.exec(entry) ?? []
          const id = nextId()
          return {
            id,
            ...defaults,
            category_id,
            service_name: name + suffix,
            short_name: '',
            service_code: serviceCode(id),
            unit_type: 'piece',
            image: garmentPicture(section.picture, at),
            process_mode: section.mode ?? 'LOCAL',
            default_process_mode: section.mode ? 'FACTORY' : 'LOCAL',
            default_duration: section.hours ?? section.days ?? null,
            duration_unit: section.hours ? 'HOUR' : 'DAY',
            variants: Object.entries(sizes[section.sizes ?? 'one']).map(([variant_name, factor]): Variant => ({
              id: nextId(),
              variant_name,
              status: 1,
              stores: stores.filter(store => !notSold[store]?.includes(section.name)),
              prices: priceRules(section, stores, Number(price) * factor, Number(listed) * factor).map(rule => ({
                id: nextId(),
                ...rule,
              })),
            })),
          }
        })
      }),
    ),
    extras: extras.map(({ categories: names, ...extra }, at) => ({
      id: at + 1,
      ...extra,
      ...defaults,
      relations: names.map(name => ({ target_type: 'category', target_id: idOf(name) })),
    })),
    attributes: seedAttributes(),
  }
}

export const serviceCode = (id: number) => `FW${String(id).padStart(6, '0')}`

/** Finds a category by its name, on both levels. */
export function categoryId(categories: Category[], name: string): number {
  const found = categories.flatMap(category => [category, ...category.children]).find(one => one.category_name === name)
  if (!found) throw new Error(`no category ${name}`)
  return found.id
}

/**
 * The site's price for every wash plan, and the own prices of stores. Members get no discount on reduced prices, nor on
 * the highest level.
 */
function priceRules(section: Section, stores: number[], price: number, listed: number): Omit<Price, 'id'>[] {
  if (price > highestListPrice) return []
  const own = stores.map(store_id => ({ store_id, part: ownPrices[store_id]?.[section.name] ?? 0 }))
  const scopes = [{ store_id: 0, part: 1 }, ...own.filter(({ part }) => part)]
  return plans[section.plans].flatMap(([method, level, factor], at) =>
    scopes.map(({ store_id, part }) => ({
      store_id,
      wash_method_id: washMethods.indexOf(method) + 1,
      service_level_id: serviceLevels.indexOf(level) + 1,
      price: yuan(Math.round(price * factor) * part * 100),
      original_price: listed && at === 0 ? yuan(Math.round(listed) * part * 100) : null,
      allow_member_discount: (listed && at === 0) || level === '奢品养护' ? 0 : 1,
      is_default: at === 0 ? 1 : 0,
      status: 1,
    })),
  )
}

function seedAttributes(): AttributeRecord[] {
  const others = otherAttributes.flatMap(([attr_type, names]) =>
    names.split(' ').map(attr_name => ({ attr_type, attr_name })),
  )
  return [...colours, ...others].map((attribute, at) => ({ id: at + 1, ...attribute, ...defaults }))
}
