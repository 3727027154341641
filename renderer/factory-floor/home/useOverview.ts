import { computed, reactive, watch } from 'vue'
import { getFactoryInboundOrders, getFactoryOrders } from '../../api/factory'
import { getFactoryOutboundItems } from '../../api/outbound'
import { getProductionBatches, getProductionCandidates } from '../../api/production'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'

export type PartState = 'loading' | 'ready' | 'denied' | 'error'

/** One part of the overview, read only if the user has the permission `right`. */
function usePart<T>(right: string, request: (factoryId: number) => Promise<T>) {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const loaded = useLoaded(() => request(auth.currentFactoryId), '加载失败')
  const mayRead = computed(() => auth.currentFactoryId > 0 && permissions.hasPermission(right))

  return reactive({
    data: computed(() => loaded.data),
    state: computed((): PartState => {
      if (!mayRead.value) return 'denied'
      if (loaded.failure) return 'error'
      return loaded.data === undefined ? 'loading' : 'ready'
    }),
    load(): void {
      loaded.clear()
      if (mayRead.value) void loaded.load()
    },
  })
}

/** How much waits at each stage of the floor. */
export function useOverview() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const parts = {
    inbound: usePart('laundry_factory_order_list', id => getFactoryInboundOrders(id, { page: 1, limit: 5 })),
    candidates: usePart('laundry_factory_production_candidates', getProductionCandidates),
    processing: usePart('laundry_factory_production_list', factory_id =>
      getProductionBatches({ factory_id, status: 'PROCESSING', page: 1, limit: 1 }),
    ),
    outbound: usePart('laundry_factory_outbound_list', factory_id =>
      getFactoryOutboundItems({ factory_id, mode: 'pending', page: 1, limit: 1 }),
    ),
    recent: usePart('laundry_factory_order_list', factory_id => getFactoryOrders({ factory_id, page: 1, limit: 6 })),
  }
  watch(
    () => [auth.currentFactoryId, permissions.menus],
    () => {
      for (const part of Object.values(parts)) part.load()
    },
    { immediate: true },
  )

  const total = (page?: { total: number }) => page?.total ?? 0
  return reactive({
    ...parts,
    totals: computed(() => ({
      inbound: total(parts.inbound.data),
      candidates: parts.candidates.data?.length ?? 0,
      waitingOrders: new Set(parts.candidates.data?.map(({ factory_order_id }) => factory_order_id)).size,
      processing: total(parts.processing.data),
      outbound: total(parts.outbound.data),
    })),
    hasFailed: computed(() => Object.values(parts).some(({ state }) => state === 'error')),
  })
}

export type Overview = ReturnType<typeof useOverview>
