import type { RouteRecordRaw } from 'vue-router'
import { POS_PERMISSION_GROUPS } from '../core/permissions'

export const marketingRoutes: RouteRecordRaw[] = [
  {
    path: 'marketing',
    name: 'marketing',
    component: () => import('./MarketingView.vue'),
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_marketing',
      posPermissions: POS_PERMISSION_GROUPS.marketing,
    },
  },
]
