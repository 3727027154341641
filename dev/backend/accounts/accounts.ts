import { randomInt, randomUUID } from 'node:crypto'
import type {
  LoginResult,
  MenuNode,
  MobileBinding,
  MobileCode,
  PasswordReset,
  SentCode,
  UserEdit,
} from '../../../renderer/api/account'
import type { StoreRole } from '../../../renderer/api/stores'
import type { UserInfo } from '../../../renderer/core/persistedAuth'
import { anyone, type Call, type OpenCall, Refusal, type Routes } from '../frame'
import { factorySite } from '../partnerships/partnerships'
import type { Site, State } from '../state'
import { rolesOf } from './roles'

declare module '../state' {
  interface State {
    accounts: Account[]
    /** The uid for each login token. */
    sessions: Map<string, number>
    /** Codes that were sent but not used yet, the newest last. */
    smsCodes: SmsCode[]
    /** Called with every code that is sent. */
    showCode: (code: SmsCode) => void
  }
}

/** What is stored of a user. */
interface AccountRecord extends UserInfo {
  site_id: number
  password: string
  /** The mobile number for signing in; empty if none is bound. */
  mobile: string
  /** The mobile number for calls. */
  contact_mobile: string
  /** 0: the user can't sign in. */
  status: number
  role_ids: number[]
  store_ids: number[]
  default_store_id: number
  factory_ids: number[]
  default_factory_id: number
  /** Unix seconds. */
  last_time: number
}

/** A user. Permissions and workplaces are derived from the roles at every request, so changes apply at once. */
export interface Account extends AccountRecord {
  readonly menus: MenuNode[]
  /** The user's role in each store, by the store's id. */
  readonly stores: Record<number, StoreRole>
  readonly factories: number[]
}

export interface SmsCode {
  purpose: 'login' | 'reset' | 'binding'
  mobile: string
  key: string
  code: string
  expires: number
}

export const everybodysPassword = 'Laundry-2026'

export function seedAccounts(state: State): void {
  const seed = (uid: number, site_id: number, username: string, real_name: string, known: Partial<AccountRecord>) =>
    accountOf(state, {
      uid,
      site_id,
      username,
      real_name,
      // Every user has signed in before.
      last_time: Math.floor(Date.now() / 1000) - (uid % 10) * 5 * 3600,
      mobile: `1380001${String(uid - 1000).padStart(4, '0')}`,
      ...known,
    })
  state.accounts = [
    seed(1001, 101, 'single-owner', '沈晓岚', { is_admin: 1, role_ids: [1] }),
    seed(1002, 102, 'chain-owner', '陆明远', { is_admin: 1, role_ids: [1], default_store_id: 21 }),
    seed(1003, 102, 'chain-manager', '周静怡', { role_ids: [3], store_ids: [21, 22], default_store_id: 21 }),
    // No mobile number for signing in, so the program reminds the user to bind one.
    seed(1004, 102, 'chain-clerk', '何小满', { mobile: '', role_ids: [4], store_ids: [21], default_store_id: 21 }),
    seed(1005, 103, 'factory-admin', '罗建国', { is_admin: 1, role_ids: [5], default_factory_id: 31 }),
    seed(1006, 103, 'factory-worker', '吴秀兰', { role_ids: [6], factory_ids: [31], default_factory_id: 31 }),
    seed(1007, 102, 'no-rights', '郑一凡', { store_ids: [22], default_store_id: 22 }),
    seed(1008, 102, 'area-manager', '陈雅琴', { role_ids: [2], store_ids: [21, 22], default_store_id: 22 }),
    seed(1009, 102, 'floating-clerk', '苏小禾', { role_ids: [4], store_ids: [22, 23], default_store_id: 23 }),
  ]
  state.sessions = new Map()
  state.smsCodes = []
  state.showCode = () => {}
}

export function accountOf(state: State, known: Partial<AccountRecord>): Account {
  const record: AccountRecord = {
    uid: 0,
    site_id: 0,
    username: '',
    real_name: '',
    mobile: '',
    contact_mobile: known.mobile ?? '',
    head_img: '',
    password: everybodysPassword,
    is_admin: 0,
    status: 1,
    role_ids: [],
    store_ids: [],
    default_store_id: 0,
    factory_ids: [],
    default_factory_id: 0,
    last_time: 0,
    ...known,
  }
  return Object.defineProperties(record as Account, {
    menus: { get: () => [...new Set(rolesOf(record.role_ids).flatMap(({ menus }) => menus))] },
    stores: {
      get() {
        const held = rolesOf(record.role_ids)
        const role = held[0]?.inStores ?? 'STORE_STAFF'
        const seesAll = held.some(({ scope_config }) => scope_config.store === 'ALL')
        const own = state.stores.filter(
          ({ id, site_id }) => site_id === record.site_id && (seesAll || record.store_ids.includes(id)),
        )
        return Object.fromEntries(own.map(({ id }) => [id, role]))
      },
    },
    factories: {
      get: () =>
        rolesOf(record.role_ids).some(({ scope_config }) => scope_config.factory === 'ALL') &&
        record.site_id === factorySite
          ? state.factories.map(({ id }) => id)
          : record.factory_ids,
    },
  })
}

export function accountRoutes({ open, admin }: Routes, state: State) {
  function login(account: Account): LoginResult {
    const token = randomUUID().replaceAll('-', '')
    state.sessions.set(token, account.uid)
    account.last_time = Math.floor(Date.now() / 1000)
    return { token, site_id: account.site_id, site_info: siteOf(account), userinfo: userInfo(account) }
  }

  function siteOf({ site_id }: Account): Site {
    const site = state.sites.find(site => site.site_id === site_id)
    if (!site) throw new Refusal('站点不存在')
    return site
  }

  function sendCode(purpose: SmsCode['purpose'], mobile: string): SentCode {
    const sent: SmsCode = {
      purpose,
      mobile,
      key: randomUUID(),
      code: String(randomInt(10_000)).padStart(4, '0'),
      expires: Date.now() + 10 * 60_000,
    }
    state.smsCodes.push(sent)
    state.showCode(sent)
    return { key: sent.key, retry_after: 60 }
  }

  /** Uses up a code, and returns the mobile number that it was sent to. */
  function useCode(purpose: SmsCode['purpose'], key: string, code: string): string {
    const at = state.smsCodes.findIndex(sent => sent.purpose === purpose && sent.key === key && sent.code === code)
    const sent = state.smsCodes[at]
    if (!sent || sent.expires < Date.now()) throw new Refusal('验证码错误或已过期')
    state.smsCodes.splice(at, 1)
    return sent.mobile
  }

  const ownerOf = (mobile: string) => {
    const account = state.accounts.find(account => mobile && account.mobile === mobile && account.status === 1)
    if (!account) throw new Refusal('该手机号未绑定可用的门店账号')
    return account
  }

  open.get('login/site', ({ query }) => {
    const account = state.accounts.find(({ username }) => username === query.username)
    if (!account || account.password !== query.password) throw new Refusal('账号或密码错误')
    if (account.status !== 1) throw new Refusal('账号已停用，请联系管理员')
    return login(account)
  })
  open.post('laundry/pos/login/mobile/code', ({ body }: OpenCall<{ mobile: string }>) =>
    sendCode('login', ownerOf(body.mobile).mobile),
  )
  open.post('laundry/pos/login/mobile', ({ body }: OpenCall<MobileCode>) => {
    const mobile = useCode('login', body.mobile_key, body.mobile_code)
    if (mobile !== body.mobile) throw new Refusal('验证码与手机号不符')
    return login(ownerOf(mobile))
  })
  open.post('laundry/pos/password/reset/code', ({ body }: OpenCall<{ mobile: string }>) =>
    sendCode('reset', ownerOf(body.mobile).mobile),
  )
  open.post('laundry/pos/password/reset', ({ body }: OpenCall<PasswordReset>) => {
    if (body.password !== body.password_confirm) throw new Refusal('两次输入的新密码不一致')
    const account = ownerOf(useCode('reset', body.reset_key, body.mobile_code))
    changePassword(account, body.password)
  })

  /** Changes the password, and ends all logins that were made with the old one. */
  function changePassword(account: Account, password: string): void {
    if (password.length < 6 || password.length > 40) throw new Refusal('新密码需为 6～40 位')
    account.password = password
    endLogins(state, account)
  }

  const binding = ({ mobile }: Account): MobileBinding => ({
    mobile_bound: mobile !== '',
    masked_mobile: mobile.replace(/^(...)....(....)$/, '$1****$2'),
  })

  admin.get('laundry/pos/account/mobile', anyone, ({ account }) => binding(account))
  admin.post('laundry/pos/account/mobile/code', anyone, ({ body }: Call<{ mobile: string }>) => {
    if (state.accounts.some(({ mobile }) => mobile === body.mobile)) throw new Refusal('该手机号已绑定其他账号')
    return sendCode('binding', body.mobile)
  })
  admin.put('laundry/pos/account/mobile', anyone, ({ account, body }: Call<MobileCode>) => {
    const mobile = useCode('binding', body.mobile_key, body.mobile_code)
    if (mobile !== body.mobile) throw new Refusal('验证码与手机号不符')
    account.mobile = mobile
    return binding(account)
  })

  admin.get('auth/get', anyone, ({ account }) => userInfo(account))
  admin.get('auth/site', anyone, ({ account }) => siteOf(account))
  admin.get('laundry/site_capability', anyone, ({ account }) => siteOf(account))
  admin.get('auth/authmenu', anyone, ({ account }) => account.menus)
  admin.put('auth/logout', anyone, ({ token }) => void state.sessions.delete(token))
  admin.put('auth/edit', anyone, ({ account, body }: Call<UserEdit>) => {
    if (body.password) {
      if (body.original_password !== account.password) throw new Refusal('原密码不正确')
      changePassword(account, body.password)
    }
    account.real_name = body.real_name
    account.head_img = body.head_img
  })
}

export function endLogins(state: State, account: Account): void {
  for (const [token, uid] of state.sessions) if (uid === account.uid) state.sessions.delete(token)
}

const userInfo = ({ uid, username, real_name, head_img, is_admin }: Account): UserInfo => ({
  uid,
  username,
  real_name,
  head_img,
  is_admin,
})
