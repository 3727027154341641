import type { OrderStatus } from '../../../renderer/api/orders'
import { statusLabel } from '../../../renderer/common/values/statusNames'
import type { Order } from '../orders/orders'

const statuses: OrderStatus[] = ['PROCESSING', 'PARTIAL_READY', 'READY', 'COMPLETED', 'ABNORMAL', 'CANCELLED']

export const statusCounts = (orders: Order[]) =>
  statuses.map(status => ({
    status,
    name: statusLabel(status),
    count: orders.filter(({ order_status }) => order_status === status).length,
  }))
