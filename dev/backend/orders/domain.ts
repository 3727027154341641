import type { Domain } from '../frame'
import { cancellationRoutes } from './cancellation'
import { holdRoutes } from './holds'
import { orderCreationRoutes } from './orderCreation'
import { orderListRoutes } from './orderList'
import { seedOrders } from './orderSeed'
import { orderSettingsRoutes } from './orderSettings'
import { paymentRoutes } from './payments'
import { pickupRoutes } from './pickup'
import { readyingRoutes } from './readying'

export const orders: Domain = {
  seed: seedOrders,
  routes: [
    orderSettingsRoutes,
    holdRoutes,
    orderCreationRoutes,
    orderListRoutes,
    readyingRoutes,
    pickupRoutes,
    cancellationRoutes,
    paymentRoutes,
  ],
}
