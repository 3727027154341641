import { ElMessage } from 'element-plus'
import { computed, reactive, ref, watch } from 'vue'
import { getFactoryAccounts } from '../../api/factoryAccounts'
import { getClientFactoryPartners, getFactoryPartnerOptions } from '../../api/partnerships'
import { getStoreDetail } from '../../api/stores'
import { confirmThen } from '../../common/deeds/confirmThen'
import { saveStoreRecord } from '../../common/deeds/saveStoreRecord'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'

const failure = '加载失败，请稍后重试'

/** The factories that wash for one of the user's stores, and the money that it has there. */
export function useStorePartners() {
  const auth = useAuthStore()
  const { hasPermission, hasAllPermissions } = usePermissionStore()
  const canViewAccounts = computed(() => hasPermission('laundry_factory_account_list'))
  const canReadDefault = computed(() => hasPermission('laundry_store_info'))
  const canConfigureDefault = computed(() => hasAllPermissions(['laundry_store_info', 'laundry_store_edit']))

  const options = useLoaded(async () => {
    const { client_stores } = await getFactoryPartnerOptions()
    return Array.isArray(client_stores) ? client_stores : []
  }, failure)
  const storeId = ref(0)
  const store = computed(() => options.data?.find(({ id }) => id === storeId.value))

  /** Read together: if one part fails, none is shown, since half of it would mislead. */
  const details = useLoaded(async () => {
    const id = storeId.value
    const [partners, accounts, record] = await Promise.all([
      getClientFactoryPartners(id),
      canViewAccounts.value
        ? getFactoryAccounts({ side: 'client', client_store_id: id, page: 1, limit: 100 })
        : undefined,
      canReadDefault.value ? getStoreDetail(id) : undefined,
    ])
    return { partners: partners.data, accounts: accounts?.data ?? [], record }
  }, failure)
  const partners = computed(() => details.data?.partners ?? [])

  async function load(): Promise<void> {
    await options.load()
    if (options.failure) return
    const stores = options.data ?? []
    await chooseStore((stores.find(({ id }) => id === auth.currentStoreId) ?? stores[0])?.id ?? 0)
  }
  async function chooseStore(id: number): Promise<void> {
    storeId.value = id
    details.clear()
    chosenDefault.value = 0
    if (id) await details.load()
  }
  void load()

  const savedDefault = computed(() => Number(details.data?.record?.default_factory_partner_id ?? 0))
  const chosenDefault = ref(0)
  watch(savedDefault, id => (chosenDefault.value = id))
  const saving = ref(false)

  async function saveDefault(): Promise<void> {
    const id = storeId.value
    const chosen = chosenDefault.value
    if (!details.data?.record || !canConfigureDefault.value || chosen === savedDefault.value) return
    const partner = partners.value.find(one => one.id === chosen)
    if (chosen && partner?.effective_status !== 'ACTIVE') return void ElMessage.warning('只能选择当前合作中的工厂')
    await confirmThen({
      title: '保存默认合作工厂',
      text: partner
        ? `后续工厂代洗衣物将默认发往“${partner.factory_name}”，确认保存吗？`
        : '清除后，工厂代洗衣物开单时将要求重新设置默认工厂，确认继续吗？',
      act: () => saveStoreRecord(id, () => ({ default_factory_partner_id: chosen })),
      done: '默认合作工厂已保存，后续开单立即生效',
      failure: '默认合作工厂保存失败',
      name: `保存“${store.value?.store_name}”的默认合作工厂`,
      busy: saving,
      reload: () => readDefault(id),
    })
  }

  /** Reads the store's record again after a save. If that has failed, the user's choice stays for another try. */
  async function readDefault(id: number): Promise<void> {
    const record = await getStoreDetail(id).catch(() => undefined)
    if (record && details.data && storeId.value === id) details.data = { ...details.data, record }
  }

  return reactive({
    options,
    store,
    storeId,
    partners,
    accounts: computed(() => details.data?.accounts ?? []),
    loading: computed(() => options.loading || details.loading),
    failure: computed(() => options.failure || details.failure),
    canViewAccounts,
    canReadDefault,
    canConfigureDefault,
    chosenDefault,
    hasNewDefault: computed(() => chosenDefault.value !== savedDefault.value),
    saving,
    load,
    chooseStore,
    chooseDefault: (id: number | undefined) => void (chosenDefault.value = id ?? 0),
    /** Reads again whatever has failed. */
    retry: () => (options.data ? chooseStore(storeId.value) : load()),
    saveDefault,
  })
}

export type StorePartners = ReturnType<typeof useStorePartners>
