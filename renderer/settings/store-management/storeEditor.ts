import {
  addStore,
  buildStoreUpdatePayload,
  getStoreDetail,
  getStoreList,
  updateStoreDetail,
  type StoreRecord,
} from '../../api/stores'
import { actOrFind } from '../../common/carryOut'
import { saveOver } from '../../common/saveOver'
import { editedFields, formOf as sharedFormOf, isAlwaysClosed, updatedHours, type Hours } from '../store-info/storeForm'

/** The store's fields that the drawer edits, but for its hours. */
export const formOf = (store: Partial<StoreRecord>) => ({
  ...sharedFormOf(store),
  store_short_name: store.store_short_name || '',
  contact_name: store.contact_name || '',
  contact_mobile: store.contact_mobile || '',
  business_status: Number(store.business_status ?? 1),
  status: Number(store.status ?? 1),
  is_public: Number(store.is_public ?? 0),
  allow_online_order: Number(store.allow_online_order ?? 0),
  allow_pickup_delivery: Number(store.allow_pickup_delivery ?? 0),
  sort: Number(store.sort ?? 0),
})

export type EditedStore = ReturnType<typeof formOf>

/** Here a changed range opens a store that was closed all week, too. */
const weekOf = (days: StoreRecord['business_hours'], hours: Hours, areChanged: boolean) =>
  updatedHours(areChanged && isAlwaysClosed(days) ? [] : days, hours, areChanged)

/** A store with this name, phone and address is the one that was asked for. */
async function findStore({ store_name, service_phone, address }: EditedStore): Promise<number | undefined> {
  const query = { page: 1, limit: 50, keyword: store_name, status: '', business_status: '', is_public: '' } as const
  const { data } = await getStoreList(query)
  return data.find(
    store => store.store_name === store_name && store.service_phone === service_phone && store.address === address,
  )?.id
}

export const editStore = (id: number, edited: Partial<EditedStore>, hours: Hours, areHoursChanged: boolean) =>
  saveOver(store => ({ ...edited, business_hours: weekOf(store.business_hours, hours, areHoursChanged) }), {
    read: async () => buildStoreUpdatePayload(await getStoreDetail(id)),
    write: store => updateStoreDetail(id, store),
  })

/**
 * For one new store. Nobody can delete it again, so each try looks first whether an earlier one has made it; what has
 * been typed since is then laid over that one.
 */
export function storeCreation() {
  let sent: EditedStore | undefined
  return async function create(form: EditedStore, hours: Hours, areHoursChanged: boolean): Promise<void> {
    const made = await findStore(sent ?? form)
    if (made) {
      await editStore(made, sent ? form : editedFields(form, formOf({})), hours, areHoursChanged)
      return
    }
    sent = form
    const store = buildStoreUpdatePayload(
      { store_code: '', store_name: '', wash_mode: 'LOCAL', is_recommend: 0, images: [] },
      { ...form, business_hours: weekOf([], hours, true) },
    )
    await actOrFind(
      () => addStore(store),
      () => findStore(form),
    )
  }
}
