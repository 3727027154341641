import type { RouteRecordRaw } from 'vue-router'

export const photoRoutes: RouteRecordRaw[] = [
  {
    path: 'order-photo/:id',
    name: 'order-photo',
    component: () => import('./OrderPhotoView.vue'),
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_order_create',
      posPermissions: ['laundry_order_item_image_add'],
    },
  },
]
