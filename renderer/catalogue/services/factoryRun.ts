import {
  type BatchFactoryResult,
  editServiceItem,
  getServiceItem,
  getServiceItemPage,
  type ServiceItem,
} from '../../api/catalogue'
import { inTurn } from '../../common/deeds/inTurn'

const pageSize = 100
const workers = 6

/**
 * The ids of all the site's services, whatever the list shows. If the list changes while its pages are read, a service
 * could be missed, so this fails.
 */
export async function allServiceItemIds(): Promise<number[]> {
  const { data, total } = await getServiceItemPage({ page: 1, limit: pageSize })
  const ids = new Set(data.map(({ id }) => id))
  for (let page = 2; page <= Math.ceil(total / pageSize); page++) {
    for (const { id } of (await getServiceItemPage({ page, limit: pageSize })).data) ids.add(id)
  }
  if (ids.size !== total) throw new Error('服务项目列表已变化，请刷新后重试')
  return [...ids]
}

/** Makes the factory process these services from now on. Several are changed side by side while `goesOn` returns true. */
export async function setFactoryModeOneByOne(
  ids: readonly number[],
  goesOn: () => boolean,
  processed: () => void,
): Promise<BatchFactoryResult> {
  const result = { updated_count: 0, failed_count: 0 }
  let next = 0
  async function work(): Promise<void> {
    for (let id = ids[next++]; id !== undefined && goesOn(); id = ids[next++]) {
      try {
        await inTurn(
          `service ${id}`,
          () => getServiceItem(id),
          async item => {
            if (item.process_mode === 'FACTORY' && item.default_process_mode === 'FACTORY') return
            await editServiceItem(id, inFactory(item))
            result.updated_count++
          },
        )
      } catch {
        result.failed_count++
      }
      processed()
    }
  }
  await Promise.all(Array.from({ length: Math.min(workers, ids.length) }, work))
  return result
}

/** The service as it is stored, with only its modes changed. */
const inFactory = (item: ServiceItem) => ({
  category_id: item.category_id,
  service_name: item.service_name,
  short_name: item.short_name ?? '',
  unit_type: item.unit_type,
  process_mode: 'FACTORY' as const,
  default_process_mode: 'FACTORY' as const,
  default_duration: item.default_duration ?? null,
  duration_unit: item.duration_unit,
  image: item.image ?? '',
  description: item.description ?? '',
  sort: item.sort,
  status: item.status,
})
