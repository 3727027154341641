import type { RouteRecordRaw } from 'vue-router'

export const orderIntakeRoutes: RouteRecordRaw[] = [
  {
    path: 'order-create',
    name: 'order-create',
    component: () => import('./OrderCreateView.vue'),
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_order_create',
      posPermissions: ['laundry_order_add'],
    },
  },
  {
    path: 'holds',
    name: 'holds',
    component: () => import('./HoldOrdersView.vue'),
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_holds',
      posPermissions: ['laundry_order_hold_list'],
    },
  },
]
