import type { RouteRecordRaw } from 'vue-router'

export const orderDeskRoutes: RouteRecordRaw[] = [
  {
    path: 'orders',
    name: 'orders',
    component: () => import('./OrdersView.vue'),
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_orders',
      posPermissions: ['laundry_order_list'],
    },
  },
]
