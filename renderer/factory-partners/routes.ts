import type { RouteRecordRaw } from 'vue-router'

export const factoryPartnerRoutes: RouteRecordRaw[] = [
  {
    path: 'factory/customers',
    name: 'factory-customers',
    component: () => import('./customers/FactoryCustomersView.vue'),
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_customer_overview'] },
  },
  {
    path: 'factory/settlement',
    name: 'factory-settlement',
    component: () => import('./settlement/FactorySettlementView.vue'),
    meta: { workspaceType: 'FACTORY', posPermissions: ['laundry_factory_access_list'] },
  },
]
