import { ElMessage } from 'element-plus'
import { shallowReactive } from 'vue'
import { type AreaOption, getAreaOptions } from '../../api/stores'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'
import type { StoreForm } from './storeForm'

type Place = Pick<StoreForm, 'province_id' | 'city_id' | 'district_id'>

interface Areas {
  provinces: AreaOption[]
  cities: AreaOption[]
  districts: AreaOption[]
  areaLoadError: string
}

const areasWithin = async (parentId: number) => (parentId ? getAreaOptions(parentId) : [])

/** The regions to choose from around a place. Never fails: the error comes along with the lists that could be read. */
export async function readAreas({ province_id, city_id }: Place): Promise<Areas> {
  let areaLoadError = ''
  const orNone = (areas: Promise<AreaOption[]>) =>
    areas.catch(error => {
      areaLoadError = errorText(error, '请检查网络连接')
      return []
    })
  const [provinces, cities, districts] = await Promise.all([
    orNone(getAreaOptions(0)),
    orNone(areasWithin(province_id)),
    orNone(areasWithin(city_id)),
  ])
  return { provinces, cities, districts, areaLoadError }
}

/** Province, city and district of a form; each level offers what lies within the one above. */
export function useRegions(form: Place) {
  const areas = shallowReactive<Areas>({ provinces: [], cities: [], districts: [], areaLoadError: '' })
  const { loading, latest, drop } = useLatest()

  function showAreas(found: Areas): void {
    drop()
    Object.assign(areas, found)
  }

  async function loadAreas(): Promise<void> {
    const found = await latest(() => readAreas(form))
    if (found) showAreas(found)
  }

  async function offer(level: 'cities' | 'districts', parentId: number, failure: string): Promise<void> {
    areas[level] = []
    try {
      areas[level] = (await latest(() => areasWithin(parentId))) ?? areas[level]
    } catch (error) {
      ElMessage.error(errorText(error, failure))
    }
  }

  function changeProvince(): Promise<void> {
    form.city_id = 0
    form.district_id = 0
    areas.districts = []
    return offer('cities', form.province_id, '城市列表加载失败')
  }

  function changeCity(): Promise<void> {
    form.district_id = 0
    return offer('districts', form.city_id, '区县列表加载失败')
  }

  return { areas, loadingAreas: loading, showAreas, loadAreas, changeProvince, changeCity }
}
