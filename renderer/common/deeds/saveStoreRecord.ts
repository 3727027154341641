import { buildStoreUpdatePayload, getStoreDetail, type StoreUpdate, updateStoreDetail } from '../../api/stores'
import { saveOver } from './saveOver'

/** Several screens edit a part of a store's record, which is written whole. */
export const saveStoreRecord = (id: number, edits: (now: StoreUpdate) => Partial<StoreUpdate>) =>
  saveOver(edits, {
    lock: `store ${id}`,
    read: async () => buildStoreUpdatePayload(await getStoreDetail(id)),
    write: store => updateStoreDetail(id, store),
  })
