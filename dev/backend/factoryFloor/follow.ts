import type { FactoryOrder } from '../factoryOrders/factoryOrders'

/** Derives the state of a bag from its garments, once the factory has received it in full. */
export function follow(order: FactoryOrder): void {
  if (!order.factory_receive_time) return
  const way = ['FACTORY_PROCESSING', 'FACTORY_OUT', 'STORE_RECEIVED', 'READY', 'COMPLETED']
  const steps = order.items.map(({ garment }) => way.indexOf(garment.factory_status) + 1)
  const [least, most] = [Math.min(...steps), Math.max(...steps)]
  if (least >= 3) order.status = 'STORE_RECEIVED'
  else if (least === 2) order.status = 'OUT'
  else order.status = most > 0 ? 'PROCESSING' : 'RECEIVED'
}
