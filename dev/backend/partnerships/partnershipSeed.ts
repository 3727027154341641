import { type Catalogue, catalogueOf } from '../catalogue/catalogue'
import { cents, yuan } from '../money'
import type { State } from '../state'
import { type Combination, combinations, namesOf } from './combinations'
import { factorySite, type Partnership, type PriceItem, type PricePlan, type ServiceMapping } from './partnerships'
import { bookOf, bookRecharge, type PrepaidAccount } from './prepaidAccounts'

const day = 86_400

/** The first factory washes for every open store; the second one has a partnership in each state. */
const partners: { factory: number; store: number; site: number; isDefault?: true; facts?: Partial<Partnership> }[] = [
  { factory: 31, store: 11, site: 101, isDefault: true },
  { factory: 31, store: 21, site: 102, isDefault: true },
  { factory: 31, store: 22, site: 102, isDefault: true },
  { factory: 31, store: 23, site: 102, isDefault: true, facts: { balance_warning_amount: '1500.00' } },
  { factory: 32, store: 21, site: 102 },
  { factory: 32, store: 11, site: 101, facts: { start_time: Math.floor(Date.now() / 1000) + 14 * day } },
  { factory: 32, store: 22, site: 102, facts: { status: 0 } },
  { factory: 32, store: 23, site: 102, facts: { end_time: Math.floor(Date.now() / 1000) - 30 * day } },
]

export function seedPartnerships(state: State): void {
  const washed = catalogueOf(state, factorySite)
  const nameOf = (catalogue: Catalogue, sold: Combination) => {
    const { service_name, variant_name, wash_method_name, service_level_name } = namesOf(catalogue, sold)
    return [service_name, variant_name, wash_method_name, service_level_name].join(' ')
  }
  const offered = combinations(washed)
  state.pricePlans = [31, 32].map((factory_id, at): PricePlan => ({
    id: at + 1,
    factory_id,
    plan_code: `JC-PLAN-${at + 1}`,
    plan_name: at ? '皮具皮草价目' : '标准代洗价目',
    description: at ? '' : '按件结算，含取送',
    is_default: 1,
    status: 1,
    start_time: null,
    end_time: null,
    items: offered.map(({ price, ...ids }, no): PriceItem => ({
      id: (at + 1) * 100_000 + no + 1,
      ...ids,
      // Nearly half of what the customer pays, in whole yuan; the second factory is dearer.
      price: yuan(Math.round((cents(price) * (at ? 48 : 42)) / 10_000) * 100),
      original_price: null,
      status: 1,
      remark: '',
    })),
  }))

  const places = new Map(offered.map((sold, no) => [nameOf(washed, sold), no]))
  state.partnerships = partners.map(({ factory, store, site, facts }, at): Partnership => {
    const plan = state.pricePlans.find(({ factory_id }) => factory_id === factory)
    const catalogue = catalogueOf(state, site)
    return {
      id: at + 1,
      factory_id: factory,
      client_site_id: site,
      client_store_id: store,
      price_plan_id: plan?.id ?? 0,
      partner_code: `YZ-${store}`,
      balance_warning_amount: '500.00',
      status: 1,
      start_time: null,
      end_time: null,
      remark: '',
      ...facts,
      mappings: combinations(catalogue).map((sold, no): ServiceMapping => {
        const name = nameOf(catalogue, sold)
        return {
          id: (at + 1) * 100_000 + no + 1,
          client_service_item_id: sold.service_item_id,
          client_variant_id: sold.variant_id,
          client_wash_method_id: sold.wash_method_id,
          client_service_level_id: sold.service_level_id,
          price_plan_item_id: plan?.items[places.get(name) ?? -1]?.id ?? 0,
          // Curtains have no agreed price yet.
          status: name.includes('窗帘') ? 0 : 1,
          remark: '',
        }
      }),
      account: { id: 501 + at, status: 1, moves: [], recharges: [] },
    }
  })
  for (const [at, { store, isDefault }] of partners.entries()) {
    const found = state.stores.find(({ id }) => id === store)
    if (found && isDefault) found.default_factory_partner_id = at + 1
  }
}

/** Adds the stores' recharges, so that each account always had enough money for its garments. */
export function seedRecharges(state: State): void {
  for (const { account, status, balance_warning_amount } of state.partnerships) {
    // The store with the high warning level pays small amounts at a time, so its balance is always below it.
    const portion = cents(balance_warning_amount) > 50_000 ? 100_000 : 500_000
    if (status === 0) {
      recharge(account, 80_000, Date.now() / 1000 - 100 * day)
      account.status = 2
    }
    let paid = 0
    for (const { after_balance, create_time } of bookOf(account)) {
      if (Number(after_balance) * 100 + paid > portion / 10) continue
      recharge(account, portion, create_time - 3600)
      paid += portion
    }
    refundOne(account)
  }
}

function recharge(account: PrepaidAccount, amount: number, now: number): void {
  const recharge_no = `CZ${account.id}${String(account.recharges.length + 1).padStart(4, '0')}`
  bookRecharge(account, { recharge_no, amount, transaction_no: '', remark: '银行转账，已由财务核对到账' }, now)
}

/** Refunds the last charge, for a garment that came back unwashed. */
function refundOne({ moves }: PrepaidAccount): void {
  const charge = moves.findLast(({ type }) => type === 'CONSUME')
  if (!charge) return
  const create_time = Math.min(charge.create_time + 7200, Math.floor(Date.now() / 1000))
  moves.push({ ...charge, type: 'REFUND', change: -charge.change, remark: '未加工退回', create_time })
}
