import type { RouteRecordRaw } from 'vue-router'

export const memberRoutes: RouteRecordRaw[] = [
  {
    path: 'member',
    name: 'member',
    component: () => import('./MemberView.vue'),
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_member',
      posPermissions: ['laundry_member_list'],
    },
  },
]
