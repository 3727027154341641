import { computed, ref, shallowRef } from 'vue'
import { getEligibleMarketingEntitlements, type EligibleEntitlement, type EntitlementQuery } from '../api/catalogue'
import { errorText } from '../common/values/errorText'
import { useLatest } from '../common/useLatest'

interface EntitlementChoiceOptions {
  onFailure: (text: string) => void
  /** How many of the card's uses the order's other garments take. */
  usesTaken: (card: EligibleEntitlement) => number
}

/** The member's cards that can pay for a garment as it is now, and the one chosen for it. */
export function useEntitlementChoice({ onFailure, usesTaken }: EntitlementChoiceOptions) {
  const eligibleEntitlements = shallowRef<EligibleEntitlement[]>([])
  const selectedEntitlementId = ref<number | null>(null)
  const { loading: entitlementLoading, latest, drop } = useLatest()

  const selectedEntitlement = computed(
    () => eligibleEntitlements.value.find(({ id }) => id === selectedEntitlementId.value) ?? null,
  )

  /** Offers these cards. The chosen one is dropped if it isn't among them. */
  function offer(rows: EligibleEntitlement[]): void {
    eligibleEntitlements.value = rows
    if (!selectedEntitlement.value) selectedEntitlementId.value = null
  }

  /** Offers only the garment's own card, until `loadEntitlements` brings all that fit. */
  function startEntitlement(chosen: EligibleEntitlement | null): void {
    eligibleEntitlements.value = chosen ? [chosen] : []
    selectedEntitlementId.value = chosen?.id ?? null
  }

  /** The card with the uses that are left for this garment; none if they are too few. */
  function cardLeft(card: EligibleEntitlement): EligibleEntitlement[] {
    const taken = usesTaken(card)
    const remaining_quantity = card.remaining_quantity - taken
    return taken && remaining_quantity < card.consume_quantity ? [] : [{ ...card, remaining_quantity }]
  }

  /** Loads the cards that fit. Without a `query`, as for a guest, none is offered. */
  async function loadEntitlements(query: EntitlementQuery | null): Promise<void> {
    if (!query) {
      drop()
      return offer([])
    }
    try {
      const rows = await latest(() => getEligibleMarketingEntitlements(query))
      if (rows) offer(rows.flatMap(cardLeft))
    } catch (error) {
      offer([])
      onFailure(errorText(error, '可用权益加载失败'))
    }
  }

  return {
    eligibleEntitlements,
    selectedEntitlementId,
    selectedEntitlement,
    entitlementLoading,
    startEntitlement,
    loadEntitlements,
  }
}
