import { ElMessage } from 'element-plus'
import { storeToRefs } from 'pinia'
import { computed, reactive, watch } from 'vue'
import { type FactorySendItem, getFactoryWaitSendItems } from '../../api/factorySend'
import { errorText } from '../../common/values/errorText'
import { garmentCode } from '../../common/input/garmentCode'
import { usePagedList } from '../../common/lists/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import {
  addFactorySendItem,
  renewed,
  type SendSelection,
  settlementTotal,
  toggleFactorySendPage,
  without,
} from './selection'
import { useNextBagStore } from './useNextBagStore'

/** The garments that wait for their factory, and those of them that go into the next bag. */
export function useWaitingGarments() {
  const auth = useAuthStore()
  const filters = reactive({ keyword: '', partnerId: 0 })
  const list = usePagedList(
    page =>
      getFactoryWaitSendItems({
        ...page,
        store_id: auth.currentStoreId,
        partner_id: filters.partnerId || undefined,
        keyword: garmentCode(filters.keyword) || undefined,
      }),
    { limit: 20, failure: '待送厂衣物加载失败', keepRowsOnFailure: true },
  )

  const { garments: selected } = storeToRefs(useNextBagStore())
  const ids = computed(() => new Set(selected.value.map(({ id }) => id)))
  const selectable = computed(() => list.rows.filter(({ can_create }) => can_create))
  const has = ({ id }: FactorySendItem) => ids.value.has(id)
  watch(
    () => list.rows,
    rows => (selected.value = renewed(selected.value, rows)),
  )

  function change(next: () => SendSelection, failure: string): void {
    try {
      selected.value = next()
    } catch (error) {
      ElMessage.warning(errorText(error, failure))
    }
  }

  /** Called when another store is chosen. */
  function clear(): void {
    Object.assign(filters, { keyword: '', partnerId: 0 })
    list.clear()
  }

  return reactive({
    filters,
    list,
    selected,
    has,
    selectable,
    hasAll: computed(() => selectable.value.length > 0 && selectable.value.every(has)),
    hasSome: computed(() => selectable.value.some(has)),
    amount: computed(() => {
      try {
        return settlementTotal(selected.value)
      } catch {
        return '—'
      }
    }),
    /** Throws an error that says why the garment can't be added. */
    add: (item: FactorySendItem) => void (selected.value = addFactorySendItem(selected.value, item)),
    remove: (items: SendSelection) => void (selected.value = without(selected.value, items)),
    toggle: (item: FactorySendItem) =>
      change(
        () => (has(item) ? without(selected.value, [item]) : addFactorySendItem(selected.value, item)),
        '该衣物不能加入本次送厂',
      ),
    togglePage: () => change(() => toggleFactorySendPage(selected.value, list.rows), '请先筛选同一合作工厂的衣物'),
    clear,
  })
}
