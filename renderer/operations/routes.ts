import type { RouteRecordRaw } from 'vue-router'

export const operationsRoutes: RouteRecordRaw[] = [
  { path: '', name: 'home', component: () => import('./HomeView.vue'), meta: { workspaceType: 'STORE' } },
]
