import { getHold, getHoldPage, type HoldDraft, type HoldSavePayload, type OrderHold } from '../../api/holds'
import { emptyAttributeSelections } from '../basket'

/** The hold of this very basket, if there is one that can still be taken up. */
export async function findHold({ draft, ...hold }: HoldSavePayload): Promise<OrderHold | undefined> {
  const { store_id, customer_name, customer_mobile } = hold
  const anyTime = { bucket: '', hold_no: '', start_time: 0, end_time: 0 } as const
  const { data } = await getHoldPage({ page: 1, limit: 15, store_id, customer_name, customer_mobile, ...anyTime })
  for (const { id, status, bucket } of data) {
    if (status !== 'ACTIVE' || bucket === 'expired') continue
    const found = await getHold(id)
    if (found.draft && contentOf(found.draft) === contentOf(draft)) return found
  }
}

const contentOf = ({ remark, items }: HoldDraft) =>
  JSON.stringify([
    remark,
    items.map(item => [
      item.service_item_id,
      item.variant_id,
      item.wash_method_id,
      item.service_level_id,
      item.extra_ids,
      Object.values({ ...emptyAttributeSelections(), ...item.attribute_ids }),
      item.remark,
    ]),
  ])
