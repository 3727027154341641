import type { RouteRecordRaw } from 'vue-router'
import { factoryFloorRoutes } from '../factory-floor/routes'
import { factoryPartnerRoutes } from '../factory-partners/routes'
import { marketingRoutes } from '../marketing/routes'
import { memberRoutes } from '../members/routes'
import { materialsRoutes } from '../materials/routes'
import { operationsRoutes } from '../operations/routes'
import { orderDeskRoutes } from '../order-desk/routes'
import { orderIntakeRoutes } from '../order-intake/routes'
import { photoRoutes } from '../photos/routes'
import { settingsRoutes } from '../settings/routes'
import { stockRoutes } from '../stock/routes'

/** The screens inside the main layout. Each area brings its own. */
const workspaceRoutes: RouteRecordRaw[] = [
  ...operationsRoutes,
  ...orderIntakeRoutes,
  ...photoRoutes,
  ...memberRoutes,
  ...marketingRoutes,
  ...orderDeskRoutes,
  ...stockRoutes,
  ...settingsRoutes,
  ...materialsRoutes,
  ...factoryFloorRoutes,
  ...factoryPartnerRoutes,
]

export const routes: RouteRecordRaw[] = [
  { path: '/login', name: 'login', component: () => import('../shell/LoginView.vue'), meta: { public: true } },
  { path: '/', component: () => import('../shell/MainLayout.vue'), children: workspaceRoutes },
  { path: '/:unknown(.*)*', redirect: '/' },
]
