import type { RouteRecordRaw } from 'vue-router'

export const factoryFloorRoutes: RouteRecordRaw[] = [
  {
    path: 'factory/inbound',
    name: 'factory-inbound',
    component: () => import('./FactoryInboundView.vue'),
    meta: {
      workspaceType: 'FACTORY',
      posPermissions: [
        'laundry_factory_order_list',
        'laundry_factory_order_info',
        'laundry_factory_handover_info',
        'laundry_factory_handover_scan',
        'laundry_factory_handover_complete',
        'laundry_factory_order_item_image_list',
        'laundry_factory_order_item_image_authorize',
        'laundry_factory_order_item_image_add',
      ],
      posPermissionMode: 'all',
    },
  },
  {
    path: 'factory/outbound',
    name: 'factory-outbound',
    component: () => import('./FactoryOutboundView.vue'),
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_outbound_list'] },
  },
  {
    path: 'factory/production',
    name: 'factory-production',
    component: () => import('./FactoryProductionView.vue'),
    meta: {
      workspaceType: 'FACTORY',
      posPermissions: ['laundry_factory_production_candidates', 'laundry_factory_production_list'],
    },
  },
]
