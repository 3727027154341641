import type { RouteRecordRaw } from 'vue-router'

export const factoryFloorRoutes: RouteRecordRaw[] = [
  {
    path: 'factory',
    name: 'factory-home',
    component: () => import('./FactoryHomeView.vue'),
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_access_list'] },
  },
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
  {
    path: 'factory/orders',
    name: 'factory-orders',
    component: () => import('./FactoryOrdersView.vue'),
    meta: {
      workspaceType: 'FACTORY',
      posPermissions: ['laundry_factory_order_list', 'laundry_factory_order_info', 'laundry_factory_order_options'],
      posPermissionMode: 'all',
    },
  },
  {
    path: 'factory/abnormal',
    name: 'factory-abnormal',
    component: () => import('./FactoryPlaceholderView.vue'),
    props: { section: '异常' },
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_order_info'] },
  },
  {
    path: 'factory/reports',
    name: 'factory-reports',
    component: () => import('./FactoryReportsView.vue'),
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_report_overview'] },
  },
]
