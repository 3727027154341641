import { computed, reactive, ref, watch } from 'vue'
import { deletePriceRule, getPriceOptions, getPricePage, type PriceRule } from '../../api/catalogue'
import { confirmThen } from '../../common/deeds/confirmThen'
import { matches } from '../../common/lists/matches'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { allOf, categoryPath, idsAbove } from '../categoryTree'

/** Empty: all prices; 0: those of the whole site; otherwise those that apply in the store with that id. */
export type Scope = number | ''

const keys = {
  add: 'laundry_service_price_add',
  edit: 'laundry_service_price_edit',
  delete: 'laundry_service_price_delete',
}

/** The services of the site, and the prices of the chosen one. */
export function usePrices() {
  const auth = useAuthStore()
  const { hasPermission } = usePermissionStore()
  const can = (right: keyof typeof keys) => hasPermission(keys[right])

  const options = useLoaded(getPriceOptions, '价格配置加载失败')
  const stores = computed(() => options.data?.stores ?? [])
  const managesSite = computed(() => options.data?.can_manage_site_default === 1)
  const tree = computed(() => options.data?.categories ?? [])
  const items = computed(() => options.data?.service_items ?? [])

  const categoryId = ref(0)
  const keyword = ref('')
  /** For each category its own id, and those of the categories above it. */
  const paths = computed(
    () => new Map(allOf(tree.value).map(category => [category.id, [category.id, ...idsAbove(category)]])),
  )
  const counts = computed(() => {
    const found = new Map<number, number>()
    for (const { category_id } of items.value) {
      for (const id of paths.value.get(category_id) ?? []) found.set(id, (found.get(id) ?? 0) + 1)
    }
    return found
  })
  const services = computed(() => {
    return items.value.filter(
      ({ category_id, service_name, service_code }) =>
        (!categoryId.value || paths.value.get(category_id)?.includes(categoryId.value)) &&
        matches(keyword.value, `${service_name} ${service_code}`),
    )
  })
  const serviceId = ref(0)
  const service = computed(() => items.value.find(({ id }) => id === serviceId.value))

  const scope = ref<Scope>('')
  const status = ref<number | ''>('')
  const list = usePagedList(
    async query =>
      serviceId.value
        ? getPricePage({
            ...query,
            service_item_id: serviceId.value,
            store_id: scope.value === 0 ? 0 : '',
            effective_store_id: scope.value || 0,
            status: status.value,
          })
        : { data: [], total: 0 },
    { limit: 50, failure: '价格加载失败' },
  )
  // The rows don't say whose prices they are. Without this, those of the former service or store would be taken for the
  // new ones until the answer comes.
  watch([serviceId, scope], list.clear, { flush: 'sync' })

  const isOffered = (id: Scope) => stores.value.some(store => store.id === id)
  const preferredStoreId = () => (isOffered(auth.currentStoreId) ? auth.currentStoreId : (stores.value[0]?.id ?? 0))
  const preferredScope = (): Scope => preferredStoreId() || (managesSite.value ? 0 : '')
  let isScopeChosen = false

  async function refresh(): Promise<void> {
    await options.load()
    if (options.failure) return
    const isThere = scope.value ? isOffered(scope.value) : managesSite.value
    if (!isScopeChosen || !isThere) scope.value = preferredScope()
    isScopeChosen = true
    keepService()
    await list.load(1)
  }

  const keepService = () => {
    const isShown = services.value.some(({ id }) => id === serviceId.value)
    if (!isShown) serviceId.value = services.value[0]?.id ?? 0
    return isShown
  }
  watch(services, () => isScopeChosen && !keepService() && void list.load(1))
  watch(
    () => auth.currentStoreId,
    id => {
      if (!isScopeChosen || !id || !isOffered(id)) return
      scope.value = id
      void list.load(1)
    },
  )
  void refresh()

  function selectService(id: number): void {
    serviceId.value = id
    void list.load(1)
  }

  function resetFilters(): void {
    scope.value = preferredScope()
    status.value = ''
    void list.search()
  }

  const canManage = ({ is_inherited, store_id }: PriceRule) => !is_inherited && (store_id !== 0 || managesSite.value)

  /** A service has many prices, so its name alone doesn't tell which one is meant. */
  const detailsOf = ({ store_name, variant_name, wash_method_name, service_level_name }: PriceRule) =>
    [store_name || '商户统一价', variant_name, wash_method_name, service_level_name].filter(Boolean).join(' · ')

  const remove = (rule: PriceRule) =>
    can('delete') &&
    confirmThen({
      title: '删除确认',
      text: `${detailsOf(rule)}：确定删除“${rule.service_name}”的这条价格规则吗？`,
      yes: '确认删除',
      danger: true,
      act: () => deletePriceRule(rule.id),
      done: '已删除',
      failure: '删除失败',
      name: `删除“${rule.service_name}”的价格（${detailsOf(rule)}）`,
      reload: () => list.load(),
    })

  return reactive({
    can,
    options,
    stores,
    managesSite,
    tree,
    total: computed(() => items.value.length),
    categoryId,
    countOf: (id: number) => counts.value.get(id) ?? ('' as const),
    keyword,
    services,
    serviceId,
    service,
    categoryName: (id: number) => categoryPath(tree.value, id) || '未分类',
    scope,
    status,
    list,
    refresh,
    selectService,
    resetFilters,
    canManage,
    remove,
  })
}

export type Prices = ReturnType<typeof usePrices>
