import { buildStoreUpdatePayload, getStoreDetail, type StoreUpdate, updateStoreDetail } from '../../api/stores'
import { saveOver } from './saveOver'

/** Several screens edit parts of a store's record, but the back-end takes only the whole record. */
export const saveStoreRecord = (id: number, edits: (now: StoreUpdate) => Partial<StoreUpdate>) =>
  saveOver(edits, {
    lock: `store ${id}`,
    read: async () => buildStoreUpdatePayload(await getStoreDetail(id)),
    write: store => updateStoreDetail(id, store),
  })
