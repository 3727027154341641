import type { AccessibleStore } from '../../renderer/api/stores'
import { type AdminRoutes, anyone } from './frame'
import type { State } from './state'

export type Store = Omit<AccessibleStore, 'is_default' | 'role_code'> & { site_id: number }

export const seedStores = (): Store[] => [
  { id: 11, site_id: 101, store_name: '晨露洗衣坊（梧桐路店）', store_short_name: '晨露洗衣坊', status: 1 },
  { id: 21, site_id: 102, store_name: '云织干洗人民广场旗舰店', store_short_name: '人民广场店', status: 1 },
  { id: 22, site_id: 102, store_name: '云织干洗滨江天地店', store_short_name: '滨江店', status: 1 },
  { id: 23, site_id: 102, store_name: '云织干洗大学城店', store_short_name: '大学城店', status: 1 },
  { id: 24, site_id: 102, store_name: '云织干洗老城厢店', store_short_name: '老城厢店', status: 0 },
]

export function storeRoutes(admin: AdminRoutes, state: State) {
  // Everybody may ask for the own workplaces; without them no workspace opens.
  admin.get('laundry/store/access', anyone, ({ account }): AccessibleStore[] =>
    state.stores
      .filter(({ id }) => account.stores[id])
      .map(({ id, store_name, store_short_name, status }, at) => ({
        id,
        store_name,
        store_short_name,
        status,
        is_default: at === 0 ? 1 : 0,
        role_code: account.stores[id] ?? 'STORE_STAFF',
      })),
  )
}
