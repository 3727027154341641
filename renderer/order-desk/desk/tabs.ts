import { markRaw, type Component } from 'vue'
import { useAuthStore } from '../../core/useAuthStore'
import ConveyorTab from '../conveyor/ConveyorTab.vue'
import ImagesTab from '../images/ImagesTab.vue'
import OrdersTab from '../list/OrdersTab.vue'
import SendTab from '../sending/SendTab.vue'

export interface DeskTab {
  /** Other screens open it by this name, in the query's `tab`. */
  key: string
  label: string
  /** Made when the tab is chosen, with the desk as its prop. */
  panel: Component
  isOffered: (may: (...keys: string[]) => boolean) => boolean
}

export const deskTabs: DeskTab[] = [
  { key: 'orders', label: '洗衣订单', panel: markRaw(OrdersTab), isOffered: () => true },
  {
    key: 'images',
    label: '衣物影像',
    panel: markRaw(ImagesTab),
    isOffered: may => may('laundry_order_item_image_list'),
  },
  {
    key: 'send',
    label: '送厂代洗',
    panel: markRaw(SendTab),
    isOffered: may =>
      useAuthStore().capabilityVersion !== 'FACTORY' &&
      may('laundry_factory_order_list', 'laundry_factory_order_info', 'laundry_factory_wait_send_list'),
  },
  {
    key: 'conveyor',
    label: '衣物输送线',
    panel: markRaw(ConveyorTab),
    isOffered: may =>
      may('laundry_conveyor_options') && (may('laundry_conveyor_locate') || may('laundry_conveyor_list')),
  },
]
