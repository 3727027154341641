import { reactive, ref } from 'vue'
import { getStoreDetail, type StoreListRow } from '../../api/stores'
import type { Deed } from '../../common/deeds/carryOut'
import { takeChanges } from '../../common/deeds/saveOver'
import { formChanges } from '../../common/deeds/useLeaveQuestion'
import { useLoaded } from '../../common/useLoaded'
import { usePictureUpload } from '../../common/files/usePictureUpload'
import { complaint, differsBetweenDays, place, shownHours, type Hours } from '../store-info/storeForm'
import { editStore, formOf, storeCreation } from './storeEditor'

/** Runs a save and reports its outcome, even if the drawer was closed meanwhile. */
export type SaveStore = (row: StoreListRow | null, deed: Deed<unknown>) => Promise<boolean>

/** The form of one store; without a row, of a new one. */
export function useStoreEditor(row: StoreListRow | null, saveStore: SaveStore) {
  const form = reactive(formOf({}))
  const hours = ref<Hours>(['08:00', '22:00'])
  const areHoursChanged = ref(false)
  const failure = ref('')
  let filled = formOf({})
  const createStore = storeCreation()
  const { isChanged, beginAnew } = formChanges(() => [form, hours.value])

  const store = useLoaded(async () => {
    if (!row) return
    const record = await getStoreDetail(row.id)
    filled = formOf(record)
    Object.assign(form, filled)
    hours.value = shownHours(record.business_hours ?? [])
    beginAnew()
    return record
  }, '门店信息加载失败')
  if (row) void store.load()

  const logo = usePictureUpload({
    types: ['image/jpeg', 'image/png'],
    refusal: '请选择不超过 5 MB 的 JPG 或 PNG 图片',
    onUploaded: address => (form.logo = address),
  })

  function save(): Promise<boolean> {
    // The field for numbers can be emptied.
    const typed = { ...form, sort: form.sort ?? 0 }
    failure.value = ''
    return saveStore(row, {
      act: () =>
        row
          ? editStore(row.id, takeChanges(typed, filled, [place]), hours.value, areHoursChanged.value)
          : createStore(typed, hours.value),
      done: row ? '门店信息已保存' : '门店已创建',
      failure: '保存失败，请稍后重试',
      name: `保存门店“${store.data?.store_name ?? typed.store_name}”`,
      advice: row ? '' : '。请先核对门店列表，勿重复新增',
      show: text => (failure.value = text),
    })
  }

  return reactive({
    store,
    form,
    hours,
    logo,
    failure,
    isChanged,
    check: () => complaint(form, hours.value),
    save,
    changeHours(range: Hours): void {
      hours.value = range
      areHoursChanged.value = true
    },
    areHoursMixed: () => differsBetweenDays(store.data?.business_hours ?? []),
  })
}
