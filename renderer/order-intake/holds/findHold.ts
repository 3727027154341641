import { getHold, getHoldPage, type HoldDraft, type HoldSavePayload, type OrderHold } from '../../api/holds'
import { allRows } from '../../common/lists/allRows'
import { emptyAttributeSelections } from '../basket'

/**
 * Notes the customer's holds before a basket is put on hold. Answers with a function that finds the hold of this very
 * basket: one that was there before is another, even with the same content.
 */
export async function holdFinder(basket: HoldSavePayload): Promise<() => Promise<OrderHold | undefined>> {
  const earlier = new Set((await holdsOfCustomer(basket)).map(({ id }) => id))
  return async () => {
    for (const { id, status, bucket } of await holdsOfCustomer(basket)) {
      if (earlier.has(id) || status !== 'ACTIVE' || bucket === 'expired') continue
      const found = await getHold(id)
      if (found.draft && contentOf(found.draft) === contentOf(basket.draft)) return found
    }
  }
}

function holdsOfCustomer({ store_id, customer_name, customer_mobile }: HoldSavePayload): Promise<OrderHold[]> {
  const customer = { store_id, customer_name, customer_mobile }
  const anyTime = { bucket: '', hold_no: '', start_time: 0, end_time: 0 } as const
  return allRows(page => getHoldPage({ ...page, ...customer, ...anyTime }))
}

/** Ignores the prices, which may rise between two tries. */
export const isSameBasket = (one: HoldSavePayload, other: HoldSavePayload) =>
  one.store_id === other.store_id &&
  one.member_id === other.member_id &&
  one.customer_mobile === other.customer_mobile &&
  contentOf(one.draft) === contentOf(other.draft)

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
