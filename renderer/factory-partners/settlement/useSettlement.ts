import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  type FactoryAccountChangeType,
  type FactoryPrepaidAccount,
  getFactoryAccountLogs,
  getFactoryAccounts,
} from '../../api/factoryAccounts'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { saveCsv } from '../../common/files/saveCsv'
import { usePagedList } from '../../common/lists/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import { accountRows, logRows } from './settlementTexts'

type Section = 'bills' | 'accounts' | 'logs' | 'reconciliation'

/** The prepaid accounts that stores have with the factory, and their logs. */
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
    },
  )
  const isKnown = computed(() => !!accounts.answered && !accounts.loading && !accounts.failure)

  /** The account whose log is shown. */
  const traced = shallowRef<FactoryPrepaidAccount | null>(null)
  const tracedId = computed(() => traced.value?.id ?? 0)
  const change = ref<FactoryAccountChangeType | ''>('CONSUME')
  const logs = usePagedList(query => getFactoryAccountLogs(tracedId.value, { ...query, change_type: change.value }), {
    limit: 10,
    failure: '流水加载失败',
  })
  watch([tracedId, change, section], ([id, type, tab], [formerId, formerType]) => {
    const isOther = id !== formerId || type !== formerType
    // What is shown, or on its way, is the former choice's log.
    if (isOther) logs.clear()
    if (id && tab === 'logs') void (isOther ? logs.load(1) : logs.load())
  })
  // The account is chosen among those of the page, so another page ends the choice.
  watch(
    () => accounts.answered,
    page => {
      if (page && !page.data?.some(({ id }) => id === tracedId.value)) traced.value = null
    },
  )

  /** The account whose details are open. */
  const opened = shallowRef<FactoryPrepaidAccount | null>(null)
  function trace(account: FactoryPrepaidAccount): void {
    opened.value = null
    // The log begins on its first page, even if it is that of the same account again.
    logs.clear()
    section.value = 'logs'
    traced.value = account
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
    /** The accounts to choose from. When their list has failed, the account whose log is shown still has its name. */
    traceable: computed(() => (accounts.rows.length || !traced.value ? accounts.rows : [traced.value])),
    change,
    logs,
    opened,
    trace,
    typeKeyword: (text: string) => void (keyword.value = text),
    chooseStatus(chosen: number) {
      status.value = chosen
      return accounts.search()
    },
    chooseAccount: (id: number) => void (traced.value = accounts.rows.find(one => one.id === id) ?? traced.value),
    chooseChange: (type: FactoryAccountChangeType | '') => void (change.value = type),
    open: (account: FactoryPrepaidAccount) => void (opened.value = account),
    reset,
    canExport: computed(() => shown.value.length > 0),
    exportPage,
  })
}

export type Settlement = ReturnType<typeof useSettlement>
