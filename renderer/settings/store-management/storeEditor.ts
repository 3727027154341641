import { addStore, buildStoreUpdatePayload, getStoreList, type StoreRecord } from '../../api/stores'
import { findRow } from '../../common/lists/allRows'
import { repeatableWrite } from '../../common/deeds/actOrFind'
import { isAsTyped } from '../../common/deeds/isAsTyped'
import type { Edits } from '../../common/deeds/saveOver'
import { saveStoreRecord } from '../../common/deeds/saveStoreRecord'
import { formOf as sharedFormOf, isAlwaysClosed, updatedHours, type Hours } from '../store-info/storeForm'

/** The fields of a store that the drawer edits, except its hours. */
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

/** The week to save. Unlike on the page for one store, changed hours also open a store that was closed all week. */
const weekOf = (days: StoreRecord['business_hours'], hours: Hours, areChanged: boolean) =>
  updatedHours(areChanged && isAlwaysClosed(days) ? [] : days, hours, areChanged)

/**
 * Finds a store that was created with the given values. One that differs in any field is another store, perhaps of the
 * same name in another city.
 */
const findStore = (typed: EditedStore) =>
  findRow(
    page => getStoreList({ ...page, keyword: typed.store_name, status: '', business_status: '', is_public: '' }),
    store => isAsTyped(typed, store),
  )

export const editStore = (id: number, edited: Edits<EditedStore>, hours: Hours, areHoursChanged: boolean) =>
  saveStoreRecord(id, store => ({
    ...edited(store),
    business_hours: weekOf(store.business_hours, hours, areHoursChanged),
  }))

/**
 * Makes the function with which one drawer creates a store. Stores can't be deleted, so if no answer comes, the store is
 * looked for.
 */
export function storeCreation() {
  const write = repeatableWrite()
  return (form: EditedStore, hours: Hours): Promise<unknown> => {
    const store = buildStoreUpdatePayload(
      { store_code: '', store_name: '', wash_mode: 'LOCAL', is_recommend: 0, images: [] },
      { ...form, business_hours: weekOf([], hours, true) },
    )
    return write<unknown>(
      () => addStore(store),
      () => findStore(form),
    )
  }
}
