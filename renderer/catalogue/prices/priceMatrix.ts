import type { PriceOptions, PriceRule, ServiceVariant, VariantPrice } from '../../api/catalogue'
import { takeChanges } from '../../common/deeds/saveOver'

/** A wash method combined with a service level. */
export interface WashPlan {
  key: string
  methodId: number
  levelId: number
  label: string
  /** An old price that lacks method or level. It can't be edited. */
  legacy: boolean
}

type Plans = Pick<PriceOptions, 'wash_methods' | 'service_levels'>
type PlanIds = Pick<PriceRule, 'wash_method_id' | 'service_level_id'>

export const planKey = ({ wash_method_id, service_level_id }: PlanIds) => `${wash_method_id}:${service_level_id}`

export const makeWashPlan = ({ wash_methods, service_levels }: Plans, methodId: number, levelId: number): WashPlan => ({
  key: planKey({ wash_method_id: methodId, service_level_id: levelId }),
  methodId,
  levelId,
  label: [
    wash_methods.find(({ id }) => id === methodId)?.method_name ?? '未明确方式',
    service_levels.find(({ id }) => id === levelId)?.level_name ?? '未明确等级',
  ].join(' · '),
  legacy: methodId <= 0 || levelId <= 0,
})

/** Sorts plans in the order of the offered methods and levels. Plans with others follow, legacy ones come last. */
export function sortWashPlans({ wash_methods, service_levels }: Plans, plans: readonly WashPlan[]): WashPlan[] {
  const placeIn = (rows: { id: number }[], id: number) => {
    const place = rows.findIndex(row => row.id === id)
    return place < 0 ? rows.length : place
  }
  const places = ({ methodId, levelId, legacy }: WashPlan) => [
    Number(legacy),
    placeIn(wash_methods, methodId),
    methodId,
    placeIn(service_levels, levelId),
    levelId,
  ]
  return plans.toSorted((one, other) => {
    const theirs = places(other)
    return places(one).reduce((order, place, at) => order || place - (theirs[at] ?? 0), 0)
  })
}

/** A variant's price in one wash plan, as the dialog edits it. */
export interface VariantPriceRow {
  variant_id: number
  variant_name: string
  name_draft: string
  name_error: string
  variant_status: number
  /** Id of the price rule that belongs to the scope itself; 0: there is none. */
  id: number
  selected: boolean
  price: string
  original_price: string
  allow_member_discount: number
  is_default: number
  status: number
  source: '本店价格' | '商户统一价' | '继承统一价' | '未设置'
  /** The values that were shown first; empty for a row added in the dialog. `takeChanges` removes what is sent. */
  shown: Partial<Entry>
}

interface Entry extends VariantPrice {
  selected: boolean
}

const priceOf = (row: VariantPrice): VariantPrice => ({
  variant_id: row.variant_id,
  price: row.price,
  original_price: row.original_price || null,
  allow_member_discount: row.allow_member_discount,
  is_default: row.is_default,
  status: row.status,
})
const entryOf = (row: Entry): Entry => ({ selected: row.selected, ...priceOf(row) })

/** Whether the prices of a row were edited. Names don't count, since they are saved separately. */
export const isEdited = (row: VariantPriceRow) => JSON.stringify(entryOf(row)) !== JSON.stringify(row.shown)

export interface Rules {
  /** The rules of the scope itself: of a store, or of the whole site. */
  own: readonly PriceRule[]
  /** The rules that apply in the store, its own as well as inherited ones. */
  effective: readonly PriceRule[]
}

const ruleFor = (rules: readonly PriceRule[], variantId: number, key: string) =>
  rules.find(rule => rule.variant_id === variantId && planKey(rule) === key)

/**
 * The prices that the ticked rows send. Only what was edited here overwrites the current rules, since a colleague may
 * have changed, switched off or deleted others. An inherited price is stored as the scope's own.
 */
export function pricesToSave(rows: readonly VariantPriceRow[], plan: string, now: Rules): VariantPrice[] {
  return rows.flatMap(row => {
    const inherited = row.id ? undefined : ruleFor(now.effective, row.variant_id, plan)
    const rule = ruleFor(now.own, row.variant_id, plan) ?? inherited
    const isDeleted = row.id > 0 && !rule
    if (!row.selected || (isDeleted && !isEdited(row))) return []
    const edits = takeChanges(priceOf(row), row.shown)
    const saved = rule ? { ...priceOf(rule), ...edits(rule) } : priceOf(row)
    // A default price is always an enabled one, and a colleague may have switched this one off.
    return { ...saved, is_default: saved.status && saved.is_default }
  })
}

/** A variant's row in the price form. If it has a price already, it is ticked, and so saved again. */
export function variantPriceRow(
  { id, variant_name, status }: ServiceVariant,
  plan: WashPlan,
  { own, effective }: Rules,
  storeId: number,
  mayWrite: (hasOwnRule: boolean) => boolean,
): VariantPriceRow {
  const ownRule = ruleFor(own, id, plan.key)
  const rule = ownRule ?? ruleFor(effective, id, plan.key)
  const isPricedInOtherPlan = [...own, ...effective].some(other => other.variant_id === id && other.status === 1)
  const row = {
    variant_id: id,
    variant_name,
    name_draft: variant_name,
    name_error: '',
    variant_status: status,
    id: ownRule?.id ?? 0,
    selected: !!rule && !plan.legacy && mayWrite(!!ownRule),
    price: String(rule?.price ?? ''),
    original_price: String(rule?.original_price ?? ''),
    allow_member_discount: rule?.allow_member_discount ?? 1,
    is_default: rule?.is_default ?? (isPricedInOtherPlan ? 0 : 1),
    status: rule?.status ?? 1,
    source: ownRule ? (storeId ? '本店价格' : '商户统一价') : rule ? '继承统一价' : '未设置',
  } as const
  return { ...row, shown: entryOf(row) }
}

export const isPrice = (text: string) => /^\d{1,8}(\.\d{1,2})?$/.test(text)
