import { type Account, seedAccounts, seedSites, type Site, type SmsCode } from './accounts'

/** All that the back-end knows. Tests read and change it while the program runs. */
export interface State {
  sites: Site[]
  accounts: Account[]
  /** From login token to uid. */
  sessions: Map<string, number>
  /** Every code sent and not yet used, the newest last. */
  smsCodes: SmsCode[]
}

export const seedState = (): State => ({
  sites: seedSites(),
  accounts: seedAccounts(),
  sessions: new Map(),
  smsCodes: [],
})
