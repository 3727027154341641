import { reactive, shallowRef } from 'vue'
import type { GarmentScanResult } from '../../api/garments'
import type { LaundryOrder, LaundryOrderItem } from '../../api/orders'
import { usePermissionStore } from '../../core/usePermissionStore'

type DeskDialog =
  | { name: 'ready'; garment?: GarmentScanResult }
  | { name: 'pickup' }
  | { name: 'lookup' }
  | { name: 'rack' }
  | { name: 'phone'; order: LaundryOrder; item?: LaundryOrderItem }

/** The open dialog; there is one at a time. */
export function useDialog() {
  const { hasPermission } = usePermissionStore()
  const shown = shallowRef<DeskDialog | null>(null)
  const open = (next: DeskDialog) => void (shown.value = next)

  return reactive({
    shown,
    open,
    close: () => void (shown.value = null),
    /** Opens the dialog for taking photos with a phone, of the whole order or of one garment. */
    openPhone(order: LaundryOrder, item?: LaundryOrderItem): void {
      if (hasPermission('laundry_order_item_image_add')) open({ name: 'phone', order, item })
    },
  })
}
