import { computed, reactive, ref, watch } from 'vue'
import { getProductionBatches, getProductionCandidates, type ProductionBatchStatus } from '../../api/production'
import { failure } from '../../common/values/failure'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { useCount } from '../useCount'
import { type BatchCounts, batchStatuses } from './production'

const keys = {
  candidates: 'laundry_factory_production_candidates',
  list: 'laundry_factory_production_list',
  info: 'laundry_factory_production_info',
  add: 'laundry_factory_production_add',
  start: 'laundry_factory_production_start',
  start_waiting: 'laundry_factory_production_start_ready',
  complete: 'laundry_factory_production_complete',
  cancel: 'laundry_factory_production_cancel',
}

interface BatchFilters {
  status: ProductionBatchStatus | ''
  keyword: string
}

/** A factory's batches, and the garments that wait for one. The page has its own choice of factory. */
export function useProduction() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const may = (...deeds: (keyof typeof keys)[]) => permissions.hasAllPermissions(deeds.map(deed => keys[deed]))

  const factoryId = ref(auth.currentFactoryId)
  const factories = computed(() => auth.accessibleFactories.filter(({ status }) => (status ?? 1) === 1))

  const filters = reactive<BatchFilters>({ status: '', keyword: '' })
  const canRead = () => factoryId.value > 0 && may('list')
  const list = usePagedList(
    async query =>
      canRead() ? getProductionBatches({ ...query, factory_id: factoryId.value }) : { data: [], total: 0 },
    { limit: 10, failure, filters: () => ({ ...filters }) },
  )
  const candidates = useLoaded(() => getProductionCandidates(factoryId.value), failure)
  const counters = batchStatuses.map(({ status }) => ({
    status,
    counter: useCount(() => getProductionBatches({ factory_id: factoryId.value, page: 1, limit: 1, status })),
  }))

  const loadCandidates = async () => void (factoryId.value > 0 && may('candidates') && (await candidates.load()))
  async function refresh(): Promise<void> {
    const batches = canRead() ? [list.load(), ...counters.map(({ counter }) => counter.load())] : []
    await Promise.all([loadCandidates(), ...batches])
  }

  onWorkplaceChange(id => {
    if (id > 0) factoryId.value = id
  })
  watch(
    [factoryId, () => permissions.menus],
    ([id], [formerId]) => {
      // Only another factory empties the lists. When just the permissions were read again, chosen garments stay chosen.
      if (id !== formerId) {
        list.clear()
        candidates.clear()
        for (const { counter } of counters) counter.clear()
      }
      void refresh()
    },
    { immediate: true },
  )

  return reactive({
    may,
    factoryId,
    factories,
    factoryName: computed(() => factories.value.find(({ id }) => id === factoryId.value)?.factory_name ?? '当前工厂'),
    filters,
    list,
    candidates,
    counts: computed(
      () => Object.fromEntries(counters.map(({ status, counter }) => [status, counter.value])) as BatchCounts,
    ),
    loadCandidates,
    refresh,
    chooseStatus(status: ProductionBatchStatus | ''): void {
      filters.status = status
      list.applied = { keyword: '', ...list.applied, status }
      void list.load(1)
    },
    reset(): void {
      Object.assign(filters, { status: '', keyword: '' })
      void list.search()
    },
  })
}

export type Production = ReturnType<typeof useProduction>
