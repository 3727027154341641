import { reactive, ref, shallowReactive, watch } from 'vue'
import { type AreaOption, getAreaOptions } from '../../api/stores'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'
import type { StoreForm } from './storeForm'

/** The chosen region at each level; 0: none. */
export type Place = Pick<StoreForm, 'province_id' | 'city_id' | 'district_id'>

/** The regions to choose from: each level offers what lies within the one above. */
export function useRegions(place: () => Place) {
  const areas = shallowReactive<Record<'provinces' | 'cities' | 'districts', AreaOption[]>>({
    provinces: [],
    cities: [],
    districts: [],
  })
  const failure = ref('')
  const { loading, latest } = useLatest()

  /** Reads all levels. If one fails, the others are still shown. */
  async function load(): Promise<void> {
    let problem = ''
    const within = (parentId: number, fallback: string) =>
      getAreaOptions(parentId).catch(error => {
        problem ||= errorText(error, fallback)
        return []
      })
    const { province_id, city_id } = place()
    const found = await latest(() =>
      Promise.all([
        within(0, '请检查网络连接'),
        province_id ? within(province_id, '城市列表加载失败') : [],
        city_id ? within(city_id, '区县列表加载失败') : [],
      ]),
    )
    if (!found) return
    ;[areas.provinces, areas.cities, areas.districts] = found
    failure.value = problem
  }

  watch(
    [() => place().province_id, () => place().city_id],
    ([province], [former]) => {
      if (province !== former) areas.cities = []
      areas.districts = []
      void load()
    },
    { immediate: true },
  )

  return reactive({ areas, loading, failure, load })
}
