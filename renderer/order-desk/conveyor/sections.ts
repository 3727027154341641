import type { Component } from 'vue'
import DevicesSection from './devices/DevicesSection.vue'
import InventorySection from './InventorySection.vue'
import LogSection from './LogSection.vue'
import OperationsSection from './operations/OperationsSection.vue'

export type ConveyorSection = 'operations' | 'devices' | 'inventory' | 'logs'

export const sections: { key: ConveyorSection; label: string; permission?: string; view: Component }[] = [
  { key: 'operations', label: '现场操作', view: OperationsSection },
  { key: 'devices', label: '设备与挂位', permission: 'laundry_conveyor_list', view: DevicesSection },
  { key: 'inventory', label: '盘点', permission: 'laundry_conveyor_inventory', view: InventorySection },
  { key: 'logs', label: '操作记录', permission: 'laundry_conveyor_logs', view: LogSection },
]
