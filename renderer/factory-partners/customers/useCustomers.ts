import { computed, reactive, ref, shallowRef } from 'vue'
import {
  type FactoryCustomer,
  type FactoryCustomerStore,
  type FactoryPartnershipStatus,
  getFactoryCustomerOverview,
} from '../../api/partnerships'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { saveCsv } from '../../common/files/saveCsv'
import { useLoaded } from '../../common/useLoaded'
import { useSelection } from '../../common/lists/useSelection'
import { useAuthStore } from '../../core/useAuthStore'
import { exportRows, filterCustomers, noFilters } from './customerRules'

/** The factory's customers, and which of their details are open. */
export function useCustomers() {
  const auth = useAuthStore()
  const overview = useLoaded(() => getFactoryCustomerOverview(auth.currentFactoryId), '无法加载合作客户')

  const filters = ref({ ...noFilters })
  /** The keyword as it is typed; the list follows only when the search is started. */
  const typed = ref('')
  const all = computed(() => (overview.failure ? [] : (overview.data?.rows ?? [])))
  const found = computed(() => filterCustomers(all.value, filters.value))

  const chosenPage = ref(1)
  const limit = ref(10)
  /** The chosen page may no longer exist when there are fewer customers than before. */
  const page = computed(() => Math.min(chosenPage.value, Math.max(1, Math.ceil(found.value.length / limit.value))))
  /** All customers come in one answer, but ListTable and ListPager need pages. */
  const list = reactive({
    rows: computed(() => found.value.slice((page.value - 1) * limit.value, page.value * limit.value)),
    total: computed(() => found.value.length),
    page,
    limit,
    loading: computed(() => overview.loading),
    failure: '',
    load: async (target = 1) => void (chosenPage.value = target),
    changeLimit: async (size: number) => {
      limit.value = size
      chosenPage.value = 1
    },
  })

  function filter(chosen: Partial<typeof noFilters>): void {
    filters.value = { ...filters.value, ...chosen }
    chosenPage.value = 1
  }
  function reset(): void {
    typed.value = ''
    filter(noFilters)
  }

  const ticked = useSelection<FactoryCustomer>(({ site_id }) => site_id)
  const exported = computed(() => (ticked.size ? ticked.of(found.value) : found.value))

  /** The customer whose details are open, and the stores whose mappings or account are. */
  const opened = shallowRef<FactoryCustomer | null>(null)
  const mapped = shallowRef<FactoryCustomerStore | null>(null)
  const paying = shallowRef<FactoryCustomerStore | null>(null)

  onWorkplaceChange(factoryId => {
    overview.clear()
    ticked.clear()
    opened.value = mapped.value = paying.value = null
    reset()
    if (factoryId) void overview.load()
  })

  return reactive({
    overview,
    filters,
    typed,
    list,
    ticked,
    exported,
    opened,
    mapped,
    paying,
    countOf: (status: FactoryPartnershipStatus | '') =>
      status ? all.value.filter(row => row.status === status).length : all.value.length,
    filter,
    typeKeyword: (text: string) => void (typed.value = text),
    search: () => filter({ keyword: typed.value.trim() }),
    reset,
    exportList: () => saveCsv('工厂合作客户.csv', exportRows(exported.value)),
    open: (customer: FactoryCustomer) => void (opened.value = customer),
    /** A customer with one store goes there directly; with several, the user chooses first. */
    openMappings: (customer: FactoryCustomer) => openFor(customer, mapped),
    openAccount: (customer: FactoryCustomer) => openFor(customer, paying),
  })

  function openFor(customer: FactoryCustomer, part: typeof mapped): void {
    const [store, ...others] = customer.stores
    if (store && !others.length) part.value = store
    else opened.value = customer
  }
}

export type Customers = ReturnType<typeof useCustomers>
