import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef, toRef, watch } from 'vue'
import type { StockBalance, StockDocumentType } from '../api/stock'
import { carryOut } from '../common/deeds/carryOut'
import { confirmThen } from '../common/deeds/confirmThen'
import { useAuthStore } from '../core/useAuthStore'
import { useBooking, type Booking } from './documents/useBooking'
import { isInUse, type RowDeeds } from './list/rowDeeds'
import { inputOf, itemWriter, removeItem } from './stockItems'
import type { Warehouse } from './useWarehouse'

/** Which dialog is open, and for which item; also what is done with items without a dialog. */
export function useWarehouseDialogs(warehouse: Warehouse) {
  const auth = useAuthStore()
  const edited = shallowRef<{ item: StockBalance | null } | null>(null)
  const isAddingCategory = ref(false)
  const warned = shallowRef<StockBalance | null>(null)
  const traced = shallowRef<StockBalance | null>(null)
  const isBooking = ref(false)
  /** The document in the dialog. One that was sent outlives the dialog, since it can only be sent again as it was. */
  const booking = shallowRef<Booking | null>(null)
  /** The items whose status is being changed, or that are being deleted. */
  const busy = reactive<Record<number, boolean>>({})
  const { reload } = warehouse

  function book(type: StockDocumentType, item: StockBalance | null = null): void {
    if (!warehouse.canOperate) return
    const unfinished = booking.value?.isPending.value && booking.value.form.item?.name
    if (unfinished) ElMessage.warning({ message: `请先提交“${unfinished}”的单据`, grouping: true })
    else booking.value = useBooking(auth.currentStoreId, type, item, reload)
    isBooking.value = true
  }

  function toggle(item: StockBalance): void {
    const status = isInUse(item) ? 0 : 1
    void carryOut({
      act: () => itemWriter(auth.currentStoreId, item)({ ...inputOf(item), status }),
      done: '商品状态已更新',
      failure: '商品状态更新失败',
      name: `${status ? '启用' : '停用'}“${item.name}”`,
      busy: toRef(busy, item.id),
      reload,
    })
  }

  function remove(item: StockBalance): void {
    const store = auth.currentStoreId
    void confirmThen({
      title: '删除商品',
      text: `确定删除“${item.name}”吗？仅未使用的商品可删除。`,
      yes: '确认删除',
      danger: true,
      act: () => removeItem(store, item),
      done: '商品已删除',
      failure: '删除失败',
      name: `删除“${item.name}”`,
      busy: toRef(busy, item.id),
      reload,
    })
  }

  // Items and categories are the same in every store of the site, so their dialogs stay open.
  watch(
    () => [auth.siteId, auth.currentStoreId],
    () => {
      booking.value = warned.value = traced.value = null
      isBooking.value = false
    },
  )

  const editItem = (item: StockBalance | null) => (edited.value = { item })
  const deeds: RowDeeds = reactive({
    canOperate: computed(() => warehouse.canOperate),
    canSetWarning: computed(() => warehouse.canSetWarning),
    book,
    showLedger: (item: StockBalance) => (traced.value = item),
    warn: (item: StockBalance) => (warned.value = item),
    edit: editItem,
    toggle,
    remove,
  })

  return reactive({
    edited,
    isAddingCategory,
    warned,
    traced,
    isBooking,
    booking,
    deeds,
    book,
    editItem,
    addCategory: () => (isAddingCategory.value = true),
  })
}
