import { computed, reactive, ref, watch } from 'vue'
import { getFactoryAccount, getFactoryAccountLogs, getFactoryRecharges } from '../../api/factoryAccounts'
import type { FactoryCustomerStore } from '../../api/partnerships'
import { useLoaded } from '../../common/useLoaded'
import type { PageQuery } from '../../common/lists/usePagedList'
import type { PageResult } from '../../core/client'

/** A store's prepaid account as the factory sees it, for one opening of the dialog. */
export function useAccountDialog({ account_id = 0 }: FactoryCustomerStore) {
  const account = useLoaded(async () => {
    if (!account_id) throw new Error('该合作门店尚未建立预付账户')
    return getFactoryAccount(account_id)
  }, '账户加载失败')
  const logs = useRecords(query => getFactoryAccountLogs(account_id, { ...query, change_type: '' }))
  const recharges = useRecords(query => getFactoryRecharges(account_id, query))

  const tab = ref<'logs' | 'recharges'>('logs')
  const records = computed(() => (tab.value === 'logs' ? logs : recharges))
  watch(tab, () => records.value.load(1))

  void account.load()
  if (account_id) void logs.load(1)

  /** Called after a recharge, even one whose outcome isn't known: shows the log, which tells whether it was booked. */
  function reload(isBooked: boolean): void {
    if (tab.value === 'logs') void logs.load(1)
    tab.value = 'logs'
    void account.refresh(text => (isBooked ? `入账成功，账户刷新失败：${text}` : text))
  }

  return reactive({ account, logs, recharges, tab, records, reload })
}

/** One page of records. Its rows stay while another page is read, and after a failure. */
function useRecords<Row>(getPage: (query: PageQuery) => Promise<PageResult<Row>>) {
  const page = ref(1)
  const limit = 20
  const answer = useLoaded(() => getPage({ page: page.value, limit }), '记录加载失败')
  return reactive({
    rows: computed(() => answer.data?.data ?? []),
    total: computed(() => answer.data?.total ?? 0),
    page,
    limit,
    loading: computed(() => answer.loading),
    /** The failure, which the dialog shows above the table. */
    problem: computed(() => answer.failure),
    /** Nothing is listed, but the newest records couldn't be read: nobody knows whether there are any. */
    isUnknown: computed(() => !answer.data?.data.length && answer.failure !== ''),
    failure: '',
    load: (target = page.value) => {
      page.value = target
      return answer.load()
    },
    changeLimit: async () => {},
  })
}
