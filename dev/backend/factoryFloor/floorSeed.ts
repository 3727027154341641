import { catalogueOf } from '../catalogue/catalogue'
import { addOrder, usualItem } from '../orders/addOrder'
import type { State } from '../state'
import { addBatch, candidates, completeBatch } from './batches'

/** Adds large orders from hotels, so that there is work at every stage of the factory floor. */
export function seedHotels(state: State): void {
  for (const { store_id, site, customer_name, garments, daysAgo, isClean } of hotels) {
    const services = catalogueOf(state, site)
      .services.filter(({ process_mode, default_process_mode }) =>
        [process_mode, process_mode === 'OPTIONAL' && default_process_mode].includes('FACTORY'),
      )
      .filter(service => usualItem(service, store_id))
      .slice(0, garments)
      .map(({ service_name }) => service_name)
    addOrder(state, { store_id, services, customer_name, progress: 'factory', hoursAgo: 24 * daysAgo })
    const batch = state.batches.at(-1)
    if (isClean && batch?.status === 'PROCESSING') completeBatch(batch)
  }
  for (const { batch_name, status } of planned) {
    const garments = candidates(state, 31).slice(0, 4)
    addBatch(state, { factory_id: 31, garments, batch_name }).status = status
  }
}

const planned = [
  { batch_name: '水洗上午批次', status: 'READY' },
  { batch_name: '干洗加急', status: 'DRAFT' },
] as const

const hotels = [
  { store_id: 22, site: 102, customer_name: '云澜酒店', garments: 24, daysAgo: 2, isClean: true },
  { store_id: 11, site: 101, customer_name: '梧桐里民宿', garments: 9, daysAgo: 2 },
  { store_id: 22, site: 102, customer_name: '云澜酒店', garments: 18, daysAgo: 1 },
  { store_id: 11, site: 101, customer_name: '梧桐里民宿', garments: 12, daysAgo: 0 },
  { store_id: 22, site: 102, customer_name: '云澜酒店', garments: 26, daysAgo: 0 },
]
