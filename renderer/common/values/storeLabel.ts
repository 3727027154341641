import type { AccessibleStore } from '../../api/stores'

export const storeLabel = (store: AccessibleStore) => store.store_short_name || store.store_name
