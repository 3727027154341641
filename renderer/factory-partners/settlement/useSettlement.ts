import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  type FactoryAccountChangeType,
  type FactoryPrepaidAccount,
  getFactoryAccountLogs,
  getFactoryAccounts,
} from '../../api/factoryAccounts'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { saveCsv } from '../../common/saveCsv'
import { usePagedList } from '../../common/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import { accountRows, logRows } from './settlementTexts'

export type Section = 'bills' | 'accounts' | 'logs' | 'reconciliation'

/** What the stores have paid to the factory in advance, and where it went. */
export function useSettlement() {
  const auth = useAuthStore()
  const section = ref<Section>('bills')

  const keyword = ref('')
  const status = ref(-1)
  const accounts = usePagedList(
    async query => {
      if (!(auth.currentFactoryId > 0)) throw new Error('当前没有可操作的工厂')
      return getFactoryAccounts({ side: 'factory', factory_id: auth.currentFactoryId, ...query })
    },
    {
      limit: 10,
      failure: '账户加载失败',
      filters: () => ({ keyword: keyword.value.trim(), status: status.value }),
      onLoad: () => (isTracedMeanwhile = false),
    },
  )
  const isKnown = computed(() => !!accounts.answered && !accounts.loading && !accounts.failure)

  /** Chosen while the accounts were on their way: their answer doesn't take it away. */
  let isTracedMeanwhile = false
  /** Whose log is shown. */
  const traced = shallowRef<FactoryPrepaidAccount | null>(null)
  const tracedId = computed(() => traced.value?.id ?? 0)
  const change = ref<FactoryAccountChangeType | ''>('CONSUME')
  const logs = usePagedList(query => getFactoryAccountLogs(tracedId.value, { ...query, change_type: change.value }), {
    limit: 10,
    failure: '流水加载失败',
  })
  // What was loaded or is on its way belongs to the account and the kind that were chosen before.
  watch([tracedId, change, section], ([id, type, shown], [formerId, formerType]) => {
    const isOther = id !== formerId || type !== formerType
    if (isOther) logs.clear()
    if (id && shown === 'logs') void logs.load(isOther ? 1 : logs.page)
  })
  watch(
    () => accounts.answered,
    page => {
      if (page && !isTracedMeanwhile && !page.data?.some(({ id }) => id === tracedId.value)) traced.value = null
    },
  )

  function choose(account: FactoryPrepaidAccount): void {
    traced.value = account
    isTracedMeanwhile = accounts.loading
  }

  const opened = shallowRef<FactoryPrepaidAccount | null>(null)
  function trace(account: FactoryPrepaidAccount): void {
    opened.value = null
    logs.clear()
    section.value = 'logs'
    choose(account)
  }

  onWorkplaceChange(() => {
    traced.value = null
    opened.value = null
    accounts.clear()
    void accounts.load(1)
  })

  function reset() {
    keyword.value = ''
    status.value = -1
    return accounts.search()
  }

  const shown = computed(() => {
    if (section.value === 'reconciliation') return []
    return section.value === 'logs' ? logs.rows : accounts.rows
  })
  function exportPage(): void {
    if (section.value === 'logs') saveCsv('工厂账户流水_本页.csv', logRows(logs.rows))
    else saveCsv('工厂预存账户_本页.csv', accountRows(accounts.rows))
  }

  return reactive({
    section,
    keyword,
    status,
    accounts,
    isKnown,
    tracedId,
    /** The one whose log is shown keeps its name, also when the list has failed. */
    traceable: computed(() => {
      const { value: shown } = traced
      return shown && !accounts.rows.some(({ id }) => id === shown.id) ? [shown, ...accounts.rows] : accounts.rows
    }),
    change,
    logs,
    opened,
    trace,
    type: (text: string) => void (keyword.value = text),
    chooseStatus(chosen: number) {
      status.value = chosen
      return accounts.search()
    },
    chooseAccount(id: number) {
      const account = accounts.rows.find(one => one.id === id)
      if (account) choose(account)
    },
    chooseChange: (type: FactoryAccountChangeType | '') => void (change.value = type),
    open: (account: FactoryPrepaidAccount) => void (opened.value = account),
    reset,
    canExport: computed(() => shown.value.length > 0),
    exportPage,
  })
}

export type Settlement = ReturnType<typeof useSettlement>
