import type { RouteRecordRaw } from 'vue-router'

const SettingsView = () => import('./SettingsView.vue')

export const settingsRoutes: RouteRecordRaw[] = [
  { path: 'settings', name: 'settings', component: SettingsView, meta: { workspaceType: 'STORE' } },
  {
    path: 'factory/settings',
    name: 'factory-settings',
    component: SettingsView,
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_access_list'] },
  },
]
