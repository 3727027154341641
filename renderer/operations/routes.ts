import type { RouteRecordRaw } from 'vue-router'

const MessagesView = () => import('./MessagesView.vue')

export const operationsRoutes: RouteRecordRaw[] = [
  { path: '', name: 'home', component: () => import('./HomeView.vue'), meta: { workspaceType: 'STORE' } },
  { path: 'messages', name: 'messages', component: MessagesView, meta: { workspaceType: 'STORE' } },
  {
    path: 'factory/messages',
    name: 'factory-messages',
    component: MessagesView,
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_access_list'] },
  },
]
