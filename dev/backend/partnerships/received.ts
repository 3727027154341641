import { dayOf } from '../days'
import type { State } from '../state'

/** How many garments of each partnership the factory has scanned in, in all and in this month. */
export function receivedOf({ factoryOrders }: State) {
  const counts = new Map<number, { month_received: number; total_received: number }>()
  const month = dayOf(Date.now() / 1000).slice(0, 6)
  for (const { partner_id, handovers } of factoryOrders) {
    const count = counts.get(partner_id) ?? { month_received: 0, total_received: 0 }
    counts.set(partner_id, count)
    for (const { handover_type, items = [] } of handovers) {
      if (handover_type !== 'SEND_TO_FACTORY') continue
      for (const { scan_status, scan_time } of items) {
        if (scan_status !== 'SCANNED') continue
        count.total_received++
        if (dayOf(scan_time).startsWith(month)) count.month_received++
      }
    }
  }
  return (partnerId: number) => counts.get(partnerId) ?? { month_received: 0, total_received: 0 }
}
