import type { EntitlementRedemption, LaundryOrderDetail, OrderTimelineEvent } from '../../api/orders'
import { redemptionStatusLabel, statusLabel } from '../../common/values/statusNames'
import { stamp } from '../../common/values/time'
import { redemptionActivityName } from './amounts'

interface TimelineRow {
  time: number
  who: string
  what: string
}

/** What happened to the order, with the uses of cards: the oldest first, in groups of one minute. */
export function groupedDetailTimeline(order: LaundryOrderDetail): { minute: string; rows: TimelineRow[] }[] {
  const rows = [...order.timeline.map(eventRow), ...order.redemptions.flatMap(one => redemptionRow(order, one))]
  const groups: { minute: string; rows: TimelineRow[] }[] = []
  for (const row of rows.sort((one, other) => one.time - other.time)) {
    const minute = stamp(row.time)
    const last = groups.at(-1)
    if (last?.minute === minute) last.rows.push(row)
    else groups.push({ minute, rows: [row] })
  }
  return groups
}

const eventRow = ({ create_time, service_name, action, to_status, summary, remark }: OrderTimelineEvent) => ({
  time: create_time,
  who: service_name || '整单',
  what: summary || statusLabel(to_status || action) + (remark ? ` · ${remark}` : ''),
})

function redemptionRow(order: LaundryOrderDetail, redemption: EntitlementRedemption): TimelineRow[] {
  const { status, order_item_id, quantity, snapshot_json } = redemption
  const moment = { LOCKED: 'locked_at', RELEASED: 'locked_at', USED: 'used_at', REVERSED: 'reversed_at' } as const
  const time = redemption[moment[status] ?? 'locked_at'] || redemption.update_time
  if (!time) return []
  return [
    {
      time,
      who:
        order.items.find(({ id }) => id === order_item_id)?.service_name ||
        snapshot_json?.service?.service_name ||
        '衣物',
      what: `${redemptionStatusLabel(status)}“${redemptionActivityName(redemption)}”${quantity}次`,
    },
  ]
}

/** One garment's way to the partner factory and back. */
export const factoryHistoryEvents = ({ timeline }: LaundryOrderDetail, itemId: number) =>
  timeline
    .filter(({ id, order_item_id }) => order_item_id === itemId && String(id).startsWith('factory-'))
    .map(({ create_time, summary, action }) => ({ time: stamp(create_time), what: summary || statusLabel(action) }))
