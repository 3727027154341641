import {
  addStore,
  buildStoreUpdatePayload,
  getStoreDetail,
  getStoreList,
  updateStoreDetail,
  type StoreRecord,
} from '../../api/stores'
import { actOrFind } from '../../common/carryOut'
import { changedFields, saveOver } from '../../common/saveOver'
import { formOf as sharedFormOf, isAlwaysClosed, updatedHours, type Hours } from '../store-info/storeForm'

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
  sort: Number(store.sort ?? 0) as number | undefined,
})

export type EditedStore = ReturnType<typeof formOf>

/** Here a changed range opens a store that was closed all week, too. */
const weekOf = (days: StoreRecord['business_hours'], hours: Hours, areChanged: boolean) =>
  updatedHours(areChanged && isAlwaysClosed(days) ? [] : days, hours, areChanged)

const created = (form: EditedStore, hours: Hours) =>
  buildStoreUpdatePayload(
    { store_code: '', store_name: '', wash_mode: 'LOCAL', is_recommend: 0, images: [] },
    { ...form, sort: form.sort ?? 0, business_hours: weekOf([], hours, true) },
  )

/** A store with this name, phone and address is the one that was asked for. */
async function findStore({ store_name, service_phone, address }: EditedStore): Promise<number | undefined> {
  const query = { page: 1, limit: 50, keyword: store_name, status: '', business_status: '', is_public: '' } as const
  const { data } = await getStoreList(query)
  return data.find(
    store => store.store_name === store_name && store.service_phone === service_phone && store.address === address,
  )?.id
}

/** Nobody can delete a store: before another try, and after a lost answer, the one that may be there is looked for. */
export async function createStore(form: EditedStore, hours: Hours, mayExist: boolean): Promise<void> {
  if (mayExist && (await findStore(form))) return
  await actOrFind(
    () => addStore(created(form, hours)),
    () => findStore(form),
  )
}

export async function editStore(
  id: number,
  {
    form,
    filled,
    hours,
    areHoursChanged,
  }: { form: EditedStore; filled: EditedStore; hours: Hours; areHoursChanged: boolean },
): Promise<void> {
  const { sort, ...edited } = changedFields(form, filled)
  const changes = 'sort' in changedFields(form, filled) ? { ...edited, sort: sort ?? 0 } : edited
  const days = (await getStoreDetail(id)).business_hours ?? []
  const business_hours = weekOf(days, hours, areHoursChanged)
  const isNewWeek = areHoursChanged || !days.length
  await saveOver(
    { ...changes, ...(isNewWeek && { business_hours }) },
    {
      read: async () => buildStoreUpdatePayload(await getStoreDetail(id)),
      write: store => updateStoreDetail(id, store),
    },
  )
}
