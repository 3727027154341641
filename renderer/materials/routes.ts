import type { RouteRecordRaw } from 'vue-router'

const component = () => import('./MaterialsView.vue')

export const materialsRoutes: RouteRecordRaw[] = [
  {
    path: 'materials',
    name: 'materials',
    component,
    meta: {
      workspaceType: 'STORE',
      posMenuPermission: 'laundry_pos_nav_materials',
      posPermissions: ['laundry_site_catalog_list'],
    },
  },
  {
    path: 'factory/materials',
    name: 'factory-materials',
    component,
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_site_catalog_list'] },
  },
]
