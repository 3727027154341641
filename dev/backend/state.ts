import type { FactoryInfo } from '../../renderer/api/factory'
import type { StoreRecord } from '../../renderer/api/stores'
import { type Account, seedAccounts, seedSites, type Site, type SmsCode } from './accounts'
import { seedFactories } from './factories'
import { type KnowledgeRecord, seedKnowledge } from './knowledge'
import { type Message, seedMessages } from './messages'
import type { Order } from './orders'
import type { PrintLog } from './printing'
import { seedUpdate, type Update } from './public'
import { seedStores } from './stores'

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
  orders: Order[]
  /** The oldest first. */
  printLogs: PrintLog[]
  messages: Message[]
  knowledge: KnowledgeRecord[]
  update: Update
  /** Uploaded pictures by their path. */
  pictures: Map<string, File>
}

export function seedState(): State {
  const accounts = seedAccounts()
  return {
    sites: seedSites(),
    accounts,
    sessions: new Map(),
    smsCodes: [],
    stores: seedStores(),
    factories: seedFactories(),
    orders: [],
    printLogs: [],
    messages: seedMessages(accounts),
    knowledge: seedKnowledge(),
    update: seedUpdate(),
    pictures: new Map(),
  }
}
