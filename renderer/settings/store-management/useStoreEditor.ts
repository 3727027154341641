import { onScopeDispose, reactive, ref } from 'vue'
import { getStoreDetail } from '../../api/stores'
import { errorText } from '../../common/errorText'
import { forget, remind } from '../../common/remind'
import { changesToWrite } from '../../common/saveOver'
import { formChanges } from '../../common/useLeaveQuestion'
import { useLoaded } from '../../common/useLoaded'
import { usePictureUpload } from '../../common/usePictureUpload'
import { isRefusal } from '../../core/client'
import { complaint, differsBetweenDays, place, shownHours, type Hours } from '../store-info/storeForm'
import { editStore, formOf, storeCreation } from './storeEditor'

/** Carries the write out and tells of a success; a failure comes back. */
export type SaveStore = (id: number, write: () => Promise<void>) => Promise<void>

/** One store as the drawer edits it; 0: a new one. */
export function useStoreEditor(id: number, saveStore: SaveStore) {
  const form = reactive(formOf({}))
  const hours = ref<Hours>(['08:00', '22:00'])
  const areHoursChanged = ref(false)
  const failure = ref('')
  let filled = formOf({})
  const createStore = storeCreation()
  /** The save that was tried last. */
  let deed = ''
  const tell = (text: string) => remind(`${deed}：${text}`, 'error', deed)
  /** Of one without an answer. Another drawer would make the store again, and nobody can delete one. */
  let doubt = ''
  let isLeft = false
  function leave(): void {
    if (doubt && !isLeft) tell(doubt)
    isLeft = true
  }
  onScopeDispose(leave)

  const { isChanged, beginAnew } = formChanges(() => [form, hours.value])

  const store = useLoaded(async () => {
    const record = await getStoreDetail(id)
    filled = formOf(record)
    Object.assign(form, filled)
    hours.value = shownHours(record.business_hours ?? [])
    beginAnew()
    return record
  }, '门店信息加载失败')
  if (id) void store.load()

  const logo = usePictureUpload({
    types: ['image/jpeg', 'image/png'],
    refusal: '请选择不超过 5 MB 的 JPG 或 PNG 图片',
    onUploaded: address => (form.logo = address),
  })

  /** The outcome is told also when the drawer has been closed meanwhile. */
  async function save(): Promise<boolean> {
    // The field for numbers can be emptied.
    const typed = { ...form, sort: form.sort ?? 0 }
    failure.value = doubt = ''
    deed = `保存门店“${typed.store_name}”`
    forget(deed)
    try {
      await saveStore(id, async () => {
        if (id) await editStore(id, changesToWrite(typed, filled, [place]), hours.value, areHoursChanged.value)
        else await createStore(typed, hours.value, areHoursChanged.value)
      })
      return true
    } catch (error) {
      failure.value = errorText(error, '保存失败，请稍后重试')
      if (!isRefusal(error)) doubt = id ? failure.value : `${failure.value}。请先核对门店列表，勿重复新增`
      if (isLeft) tell(doubt || failure.value)
      return false
    }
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
    leave,
    changeHours(range: Hours): void {
      hours.value = range
      areHoursChanged.value = true
    },
    areHoursMixed: () => differsBetweenDays(store.data?.business_hours ?? []),
  })
}
