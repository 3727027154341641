import { type Catalogue, catalogueOf } from '../catalogue/catalogue'
import { cents, yuan } from '../money'
import type { State } from '../state'
import type { Partnership, PriceItem, PricePlan, ServiceMapping } from './partnerships'

const day = 86_400

/** The city's plant washes for every open store; the one at the harbour in all other states that there are. */
const partners: { factory: number; store: number; site: number; isDefault?: true; facts?: Partial<Partnership> }[] = [
  { factory: 31, store: 11, site: 101, isDefault: true },
  { factory: 31, store: 21, site: 102, isDefault: true },
  { factory: 31, store: 22, site: 102, isDefault: true },
  { factory: 31, store: 23, site: 102, isDefault: true },
  { factory: 32, store: 21, site: 102 },
  { factory: 32, store: 11, site: 101, facts: { start_time: Math.floor(Date.now() / 1000) + 14 * day } },
  { factory: 32, store: 22, site: 102, facts: { status: 0 } },
  { factory: 32, store: 23, site: 102, facts: { end_time: Math.floor(Date.now() / 1000) - 30 * day } },
]

export function seedPartnerships(state: State): void {
  const offered = combinations(catalogueOf(state, 103))
  state.pricePlans = [31, 32].map((factory_id, at): PricePlan => ({
    id: at + 1,
    factory_id,
    plan_code: `JC-PLAN-${at + 1}`,
    plan_name: at ? '皮具皮草价目' : '标准代洗价目',
    description: '',
    is_default: 1,
    status: 1,
    start_time: null,
    end_time: null,
    items: offered.map(({ ids, price }, no): PriceItem => ({
      id: (at + 1) * 100_000 + no + 1,
      ...ids,
      // Less than half of what the customer pays; the harbour is dearer.
      price: yuan(Math.round((cents(price) * (at ? 48 : 42)) / 10_000) * 100),
      original_price: null,
      status: 1,
      remark: '',
    })),
  }))

  const places = new Map(offered.map(({ name }, no) => [name, no]))
  state.partnerships = partners.map(({ factory, store, site, facts }, at): Partnership => {
    const plan = state.pricePlans.find(({ factory_id }) => factory_id === factory)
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
      mappings: combinations(catalogueOf(state, site)).map(({ name, ids }, no): ServiceMapping => ({
        id: (at + 1) * 100_000 + no + 1,
        client_service_item_id: ids.service_item_id,
        client_variant_id: ids.variant_id,
        client_wash_method_id: ids.wash_method_id,
        client_service_level_id: ids.service_level_id,
        price_plan_item_id: plan?.items[places.get(name) ?? -1]?.id ?? 0,
        // Nobody has agreed yet on what curtains cost.
        status: name.includes('窗帘') ? 0 : 1,
        remark: '',
      })),
    }
  })
  for (const [at, { store, isDefault }] of partners.entries()) {
    const found = state.stores.find(({ id }) => id === store)
    if (found && isDefault) found.default_factory_partner_id = at + 1
  }
}

/** All that may be washed elsewhere, in every way in which it is sold. */
function combinations({ services, washMethods, serviceLevels }: Catalogue) {
  return services
    .filter(({ process_mode }) => process_mode !== 'LOCAL')
    .flatMap(service =>
      service.variants.flatMap(variant =>
        variant.prices
          .filter(({ store_id }) => store_id === 0)
          .map(({ wash_method_id, service_level_id, price }) => ({
            name: [
              service.service_name,
              variant.variant_name,
              washMethods.find(({ id }) => id === wash_method_id)?.method_name,
              serviceLevels.find(({ id }) => id === service_level_id)?.level_name,
            ].join(' '),
            ids: { service_item_id: service.id, variant_id: variant.id, wash_method_id, service_level_id },
            price,
          })),
      ),
    )
}
