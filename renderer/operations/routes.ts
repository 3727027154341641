import type { RouteRecordRaw } from 'vue-router'

const MessagesView = () => import('./MessagesView.vue')

export const operationsRoutes: RouteRecordRaw[] = [
  { path: '', name: 'home', component: () => import('./HomeView.vue'), meta: { workspaceType: 'STORE' } },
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
