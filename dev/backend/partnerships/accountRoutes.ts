import type {
  FactoryAccountLog,
  FactoryAccountRecharge,
  FactoryManualRecharge,
  FactoryPrepaidAccount,
} from '../../../renderer/api/factoryAccounts'
import type { PageResult } from '../../../renderer/core/client'
import type { Account } from '../accounts/accounts'
import { nextOfDay } from '../days'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { readCents } from '../money'
import { once } from '../once'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { customersPage } from './partnerRoutes'
import { type Partnership, partnershipStatus } from './partnerships'
import { bookOf, bookRecharge, figuresOf } from './prepaidAccounts'

const factoryStaff = 'laundry_factory_access_list'

export function prepaidAccountRoutes({ admin }: Routes, state: State) {
  admin.get(
    'laundry/factory/account',
    ['laundry_factory_account_list', factoryStaff],
    ({ account, query }): PageResult<FactoryPrepaidAccount> => {
      const isWanted =
        query.side === 'client'
          ? ofStore(storeOf(state, account, Number(query.client_store_id)).id)
          : ofFactory(account, Number(query.factory_id))
      const { keyword = '', status = '-1' } = query
      const found = state.partnerships
        .filter(isWanted)
        .map(shown)
        .filter(one => status === '-1' || one.status === Number(status))
        .filter(one => `${one.partner_code} ${one.client_store_name}`.includes(keyword))
      return pageOf(found, query)
    },
  )
  const ofStore = (id: number) => (partnership: Partnership) => partnership.client_store_id === id
  function ofFactory({ factories }: Account, id: number) {
    if (!factories.includes(id)) throw new Refusal('没有该工厂的操作权限', 403)
    return (partnership: Partnership) => partnership.factory_id === id
  }
  function shown(partnership: Partnership): FactoryPrepaidAccount {
    const { account } = partnership
    const factory = state.factories.find(({ id }) => id === partnership.factory_id)
    const store = state.stores.find(({ id }) => id === partnership.client_store_id)
    return {
      id: account.id,
      partner_code: partnership.partner_code,
      factory_name: factory?.factory_name ?? '',
      factory_code: factory?.factory_code ?? '',
      client_store_name: store?.store_name ?? '',
      client_store_code: store?.store_code ?? '',
      ...figuresOf(account),
      balance_warning_amount: partnership.balance_warning_amount,
      status: account.status,
      status_name: ['停用', '正常', '冻结'][account.status] ?? '',
      update_time: Math.max(0, ...account.moves.map(({ create_time }) => create_time)),
    }
  }

  /** Finds a prepaid account, if the user works in its store or its factory. */
  function partnershipWith({ stores, factories }: Account, accountId: number): Partnership {
    const found = state.partnerships.find(({ account }) => account.id === accountId)
    if (!found || !(stores[found.client_store_id] || factories.includes(found.factory_id))) {
      throw new Refusal('预付账户不存在或无权查看', 404)
    }
    return found
  }
  const newestFirst = <Row extends { create_time: number }>(rows: Row[]) =>
    rows.toReversed().sort((one, other) => other.create_time - one.create_time)

  admin.get('laundry/factory/account/:id', ['laundry_factory_account_info', customersPage], ({ account, id }) =>
    shown(partnershipWith(account, id)),
  )
  admin.get(
    'laundry/factory/account/:id/log',
    ['laundry_factory_account_log', factoryStaff, customersPage],
    ({ account, id, query }): PageResult<FactoryAccountLog> => {
      const book = bookOf(partnershipWith(account, id).account)
      return pageOf(
        newestFirst(book).filter(({ change_type }) => !query.change_type || change_type === query.change_type),
        query,
      )
    },
  )
  admin.get(
    'laundry/factory/account/:id/recharge',
    ['laundry_factory_account_recharge_list', factoryStaff, customersPage],
    ({ account, id, query }): PageResult<FactoryAccountRecharge> =>
      pageOf(newestFirst(partnershipWith(account, id).account.recharges), query),
  )
  admin.post(
    'laundry/factory/account/:id/manual-recharge',
    'laundry_factory_account_manual_recharge',
    ({ account: by, id, body }: Call<FactoryManualRecharge>) => {
      const partnership = partnershipWith(by, id)
      once(state, body.request_no, { id, ...body }, () => {
        const { account } = partnership
        const amount = readCents(body.amount)
        if (!amount || amount < 100) throw new Refusal('充值金额最低 1 元，最多两位小数')
        if (!body.remark.trim()) throw new Refusal('请输入入账说明')
        if (partnershipStatus(partnership) !== 'ACTIVE' || account.status !== 1) {
          throw new Refusal('合作关系或预付账户当前不可用，不能充值')
        }
        const now = Date.now() / 1000
        const { transaction_no, remark } = body
        bookRecharge(account, { amount, transaction_no, remark, recharge_no: nextOfDay(state, 'CZ', now) }, now)
      })
    },
  )
}
