import { type ConveyorLocation, locateConveyorItem, rackConveyorItem } from '../../../api/conveyors'
import { markOrderItemReady } from '../../../api/garments'
import { actOrFind } from '../../../common/deeds/actOrFind'

/** Changes a garment's place. Without an answer it looks where the garment is; `isDone` tells whether that is right. */
export const actOrLocate = (
  act: () => Promise<ConveyorLocation>,
  code: string,
  isDone: (location: ConveyorLocation) => boolean,
): Promise<ConveyorLocation> =>
  actOrFind(act, async () => {
    const location = await locateConveyorItem(code)
    return isDone(location) ? location : undefined
  })

/**
 * Gives the garment a slot, which also marks one that was still being washed as ready. The answer is null if that was
 * done and only the new place couldn't be read.
 */
export async function giveSlot(
  code: string,
  { item }: ConveyorLocation,
  placement: { conveyor_id: number; slot_id: number },
): Promise<ConveyorLocation | null> {
  if (item.item_status !== 'PROCESSING') {
    const { conveyor_id, slot_id } = placement
    return actOrLocate(
      () => rackConveyorItem(code, conveyor_id, slot_id),
      code,
      ({ located }) => Boolean(located),
    )
  }
  const found = await actOrFind<ConveyorLocation | null>(
    async () => {
      await markOrderItemReady(item.id, placement)
      return null
    },
    async () => {
      const location = await locateConveyorItem(code)
      return location.item.item_status === 'READY' ? location : undefined
    },
  )
  return found ?? locateConveyorItem(code).catch(() => null)
}
