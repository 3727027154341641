import type {
  ClientFactoryPartner,
  FactoryCatalog,
  FactoryCustomer,
  FactoryCustomerOverview,
  FactoryPartnerOptions,
  FactoryPartnership,
  FactoryPartnershipStatus,
} from '../../../renderer/api/partnerships'
import type { PageResult } from '../../../renderer/core/client'
import type { Account } from '../accounts/accounts'
import { catalogueOf } from '../catalogue/catalogue'
import { type Call, mayUse, pageOf, Refusal, type Routes } from '../frame'
import { readCents, sum, yuan } from '../money'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { namesOf } from './combinations'
import { factorySite, offeredPrices, type Partnership, partnershipOf, partnershipStatus, soldAs } from './partnerships'
import { figuresOf } from './prepaidAccounts'
import { receivedOf } from './received'

/** Opens the whole page of the factory's customers. */
export const customersPage = 'laundry_factory_customer_overview'

export function partnerRoutes({ admin }: Routes, state: State) {
  admin.get(
    'laundry/factory/partner/options',
    ['laundry_factory_partner_options', customersPage],
    ({ account }): FactoryPartnerOptions => ({
      can_manage_factory: mayUse(account, customersPage),
      can_offer_external_service: account.factories.length > 0,
      factories: state.factories.filter(({ id }) => account.factories.includes(id)),
      price_plans: state.pricePlans.filter(({ factory_id }) => account.factories.includes(factory_id)),
      client_stores: state.stores.filter(({ id, status }) => account.stores[id] && status === 1),
    }),
  )
  admin.get('laundry/factory/partner/client-store', customersPage, ({ query }) => {
    const { site, store } = clientStore(Number(query.client_site_id), Number(query.client_store_id))
    return { client_site_name: site.site_name, client_store_name: store.store_name }
  })
  function clientStore(siteId: number, storeId: number) {
    const site = state.sites.find(({ site_id }) => site_id === siteId)
    const store = state.stores.find(({ id, site_id }) => id === storeId && site_id === siteId)
    if (!site || store?.status !== 1) throw new Refusal('未找到该门店，请核对商户 ID 和门店 ID')
    return { site, store }
  }

  admin.post('laundry/factory/partner', customersPage, ({ account, body }: Call<FactoryPartnership>) => {
    const { factory_id, client_site_id, client_store_id, price_plan_id, partner_code, balance_warning_amount } = body
    ownFactory(account, factory_id)
    clientStore(client_site_id, client_store_id)
    const plan = state.pricePlans.find(({ id }) => id === price_plan_id)
    if (plan?.factory_id !== factory_id || plan.status !== 1) throw new Refusal('请选择该工厂启用中的价格方案')
    if (!/^([a-z\d][\w-]{0,49})?$/i.test(partner_code)) throw new Refusal('合作编码格式不正确')
    if (readCents(balance_warning_amount) === null) throw new Refusal('余额预警金额不正确')
    if (state.partnerships.some(one => one.factory_id === factory_id && one.client_store_id === client_store_id)) {
      throw new Refusal('该门店已与本工厂建立合作', 409)
    }
    const id = Math.max(0, ...state.partnerships.map(one => one.id)) + 1
    state.partnerships.push({
      ...body,
      id,
      mappings: [],
      account: { id: 500 + id, status: 1, moves: [], recharges: [] },
    })
    return { id }
  })
  const ownFactory = ({ factories }: Account, id: number) => {
    const factory = factories.includes(id) && state.factories.find(factory => factory.id === id)
    if (!factory) throw new Refusal('没有该工厂的操作权限', 403)
    return factory
  }

  admin.get(
    'laundry/factory/partner',
    'laundry_factory_partner_list',
    ({ account, query }): PageResult<ClientFactoryPartner> => {
      const { id } = storeOf(state, account, Number(query.client_store_id))
      const page = pageOf(
        state.partnerships.filter(({ client_store_id }) => client_store_id === id),
        query,
      )
      return { ...page, data: page.data.map(asClientSees) }
    },
  )
  function asClientSees(partnership: Partnership): ClientFactoryPartner {
    const factory = state.factories.find(({ id }) => id === partnership.factory_id)
    const plan = state.pricePlans.find(({ id }) => id === partnership.price_plan_id)
    return {
      id: partnership.id,
      factory_name: factory?.factory_name ?? '',
      factory_code: factory?.factory_code ?? '',
      factory_site_name: state.sites.find(({ site_id }) => site_id === factorySite)?.site_name ?? '',
      partner_code: partnership.partner_code,
      price_plan_name: plan?.plan_name ?? '',
      price_plan_code: plan?.plan_code ?? '',
      settlement_mode_name: '预付扣款',
      balance_warning_amount: partnership.balance_warning_amount,
      effective_status: partnershipStatus(partnership),
    }
  }

  admin.get('laundry/factory/partner/:id/catalog', 'laundry_factory_partner_catalog', ({ account, id }) => {
    const partnership = partnershipOf(state, id)
    if (!partnership || !account.stores[partnership.client_store_id]) throw new Refusal('合作关系不存在或无权查看', 404)
    if (partnershipStatus(partnership) !== 'ACTIVE') throw new Refusal('合作关系当前未生效')
    return catalogFor(partnership)
  })
  function catalogFor(partnership: Partnership): FactoryCatalog {
    const own = catalogueOf(state, partnership.client_site_id)
    const washed = catalogueOf(state, factorySite)
    const { factory_name, price_plan_name, price_plan_code } = asClientSees(partnership)
    const enabled = partnership.mappings.filter(({ status }) => status === 1)
    return {
      partner: { factory_name },
      price_plan: { plan_name: price_plan_name, plan_code: price_plan_code },
      items: offeredPrices(state, partnership.price_plan_id).map(item => ({
        price_plan_item_id: item.id,
        price: item.price,
        ...namesOf(washed, item),
        mappings: enabled
          .filter(({ price_plan_item_id }) => price_plan_item_id === item.id)
          .map(mapping => ({ mapping_id: mapping.id, ...namesOf(own, soldAs(mapping)) })),
      })),
    }
  }

  admin.get('laundry/factory/customer/overview', customersPage, ({ account, query }): FactoryCustomerOverview => {
    const { id } = ownFactory(account, Number(query.factory_id))
    const received = receivedOf(state)
    const partnerships = state.partnerships.filter(({ factory_id }) => factory_id === id)
    const sites = new Set(partnerships.map(({ client_site_id }) => client_site_id))
    const rows = [...sites].map((siteId): FactoryCustomer => {
      const site = state.sites.find(({ site_id }) => site_id === siteId)
      const ofSite = partnerships.filter(({ client_site_id }) => client_site_id === siteId)
      const stores = ofSite.map(partnership => ({
        partner_id: partnership.id,
        store_name: state.stores.find(store => store.id === partnership.client_store_id)?.store_name ?? '',
        status: partnershipStatus(partnership),
        partner_code: partnership.partner_code,
        prepaid_balance: figuresOf(partnership.account).balance,
        account_id: partnership.account.id,
        ...received(partnership.id),
      }))
      return {
        site_id: siteId,
        site_name: site?.site_name ?? '',
        customer_type: site?.package_type ?? 'SINGLE',
        status: best.find(status => stores.some(store => store.status === status)) ?? 'EXPIRED',
        store_count: stores.length,
        ...totals(stores),
        stores,
      }
    })
    return {
      as_of: Math.floor(Date.now() / 1000),
      summary: { customers: rows.length, stores: sum(rows.map(({ store_count }) => store_count)), ...totals(rows) },
      rows,
    }
  })
}

/** From best to worst: a customer with several stores is shown with the best of their states. */
const best: FactoryPartnershipStatus[] = ['ACTIVE', 'PENDING', 'DISABLED', 'EXPIRED']

const totals = (rows: { month_received: number; total_received: number; prepaid_balance: string }[]) => ({
  month_received: sum(rows.map(({ month_received }) => month_received)),
  total_received: sum(rows.map(({ total_received }) => total_received)),
  prepaid_balance: yuan(sum(rows.map(({ prepaid_balance }) => Math.round(Number(prepaid_balance) * 100)))),
})
