/** Preferences for this computer. They are only stored: nothing in the program follows them yet. */
export interface TerminalSettings {
  startPage: string
  autoStart: boolean
  enterHome: boolean
  rememberAccount: boolean
  lockTimeout: string
  autoSync: boolean
  syncInterval: string
  syncOnReconnect: boolean
  offlineMode: boolean
  cacheDays: string
}

const storageKey = 'laundry-pos-terminal-settings'

const defaults = (): TerminalSettings => ({
  startPage: 'home',
  autoStart: false,
  enterHome: true,
  rememberAccount: true,
  lockTimeout: '10',
  autoSync: true,
  syncInterval: '5',
  syncOnReconnect: true,
  offlineMode: true,
  cacheDays: '30',
})

export function readTerminalSettings(): TerminalSettings {
  try {
    return { ...defaults(), ...JSON.parse(localStorage.getItem(storageKey) ?? '{}') }
  } catch {
    localStorage.removeItem(storageKey)
    return defaults()
  }
}

export const storeTerminalSettings = (settings: TerminalSettings) =>
  localStorage.setItem(storageKey, JSON.stringify(settings))

export interface TerminalRow {
  field: keyof TerminalSettings
  label: string
  note?: string
  /** Value and label of each choice; without choices the setting is a switch. */
  choices?: [string, string][]
  storeOnly?: boolean
}

const minutes = (...numbers: string[]) => numbers.map((number): [string, string] => [number, `${number}分钟`])

export const runningRows: TerminalRow[] = [
  {
    field: 'startPage',
    label: '默认启动页',
    choices: [
      ['home', '首页'],
      ['order-create', '开单'],
      ['orders', '订单'],
    ],
    storeOnly: true,
  },
  { field: 'autoStart', label: '开机自动启动', note: '系统启动时自动打开软件' },
  { field: 'enterHome', label: '登录后自动进入首页' },
  { field: 'rememberAccount', label: '记住登录账号', note: '下次启动时自动填充账号' },
  {
    field: 'lockTimeout',
    label: '无操作自动锁屏',
    note: '一段时间无操作后自动锁屏',
    choices: [['never', '不自动锁屏'], ...minutes('5', '10', '30')],
  },
]

export const dataRows: TerminalRow[] = [
  { field: 'autoSync', label: '自动同步数据', note: '自动同步本地数据到云端' },
  { field: 'syncInterval', label: '同步间隔', choices: minutes('1', '5', '10', '30') },
  { field: 'syncOnReconnect', label: '网络恢复自动同步', note: '网络恢复后自动同步数据' },
  { field: 'offlineMode', label: '允许离线营业', note: '断网时仍可正常开单使用' },
]

export const cacheRows: TerminalRow[] = [
  {
    field: 'cacheDays',
    label: '图片缓存保留天数',
    choices: [
      ['7', '7天'],
      ['15', '15天'],
      ['30', '30天'],
      ['never', '永久保留'],
    ],
  },
]
