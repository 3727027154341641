import type { RouteRecordRaw } from 'vue-router'
import { POS_PERMISSION_GROUPS } from '../core/permissions'

const MessagesView = () => import('./MessagesView.vue')

export const operationsRoutes: RouteRecordRaw[] = [
  { path: '', name: 'home', component: () => import('./HomeView.vue'), meta: { workspaceType: 'STORE' } },
  {
    path: 'reports',
    name: 'reports',
    component: () => import('./ReportsView.vue'),
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_reports',
      posPermissions: POS_PERMISSION_GROUPS.reports,
    },
  },
  {
    path: 'shifts',
    name: 'shifts',
    component: () => import('./ShiftsView.vue'),
    meta: { workspaceType: 'STORE', posPermissions: ['laundry_shift_list', 'laundry_shift_current'] },
  },
  { path: 'messages', name: 'messages', component: MessagesView, meta: { workspaceType: 'STORE' } },
  {
    path: 'factory/messages',
    name: 'factory-messages',
    component: MessagesView,
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_access_list'] },
  },
]
