import type { FactoryInfo } from '../../renderer/api/factory'
import type { OrderSettings } from '../../renderer/api/orderSettings'
import type { StoreRecord } from '../../renderer/api/stores'
import { type Account, seedAccounts, seedSites, type Site, type SmsCode } from './accounts/accounts'
import type { CardRecord } from './members/cards'
import type { Catalogue } from './catalogue/catalogue'
import { seedCatalogue } from './catalogue/catalogueSeed'
import type { CouponRecord, MemberCouponRecord } from './members/coupons'
import { seedFactories } from './factories/factories'
import type { Hold } from './orders/holds'
import { type KnowledgeRecord, seedKnowledge } from './knowledge/knowledge'
import type { BalanceLog, LevelRecord, MemberRecord } from './members/members'
import { seedMembers } from './members/memberSeed'
import { type Message, seedMessages } from './messages/messages'
import type { Order } from './orders/orders'
import { seedOrders } from './orders/orderSeed'
import type { PrintLog } from './printing/printing'
import { seedUpdate, type Update } from './platform/public'
import { type Recharge, type RechargeTier, seedRechargeTiers } from './members/recharges'
import { emptyBooks, type StockBooks } from './stock/books'
import { seedStock } from './stock/seed'
import { seedStores } from './stores/stores'

/** All that the back-end knows. Tests read and change it while the program runs. */
export interface State {
  sites: Site[]
  accounts: Account[]
  /** From login token to uid. */
  sessions: Map<string, number>
  /** Every code sent and not yet used, the newest last. */
  smsCodes: SmsCode[]
  stores: StoreRecord[]
  factories: FactoryInfo[]
  /** By site. A price changed here counts from the next request on. */
  catalogues: Map<number, Catalogue>
  memberLevels: LevelRecord[]
  members: MemberRecord[]
  balanceLogs: BalanceLog[]
  rechargeTiers: RechargeTier[]
  recharges: Recharge[]
  coupons: CouponRecord[]
  memberCoupons: MemberCouponRecord[]
  cards: CardRecord[]
  /** By site. */
  orderSettings: Map<number, OrderSettings>
  holds: Hold[]
  orders: Order[]
  /** The oldest first. */
  printLogs: PrintLog[]
  messages: Message[]
  knowledge: KnowledgeRecord[]
  update: Update
  stock: StockBooks
  /** Uploaded pictures by their path. */
  pictures: Map<string, File>
}

export function seedState(): State {
  const accounts = seedAccounts()
  const state: State = {
    sites: seedSites(),
    accounts,
    sessions: new Map(),
    smsCodes: [],
    stores: seedStores(),
    factories: seedFactories(),
    catalogues: new Map([
      [101, seedCatalogue([11])],
      [102, seedCatalogue([21, 22, 23])],
    ]),
    memberLevels: [],
    members: [],
    balanceLogs: [],
    rechargeTiers: seedRechargeTiers(),
    recharges: [],
    coupons: [],
    memberCoupons: [],
    cards: [],
    orderSettings: new Map(),
    holds: [],
    orders: [],
    printLogs: [],
    messages: seedMessages(accounts),
    knowledge: seedKnowledge(),
    update: seedUpdate(),
    stock: emptyBooks(),
    pictures: new Map(),
  }
  seedMembers(state, 101, [11], 60)
  seedMembers(state, 102, [21, 22, 23], 200)
  seedOrders(state, 'single-owner', [11])
  seedOrders(state, 'chain-owner', [21, 22, 21, 23])
  seedStock(state.stock, 101, [11])
  seedStock(state.stock, 102, [21, 22, 23])
  return state
}
