import type { RouteRecordRaw } from 'vue-router'

export const stockRoutes: RouteRecordRaw[] = [
  {
    path: 'warehouse',
    name: 'warehouse',
    component: () => import('./WarehouseView.vue'),
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_warehouse',
      posPermissions: ['laundry_store_access_list'],
    },
  },
]
