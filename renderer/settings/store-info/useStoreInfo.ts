// The settings page makes it with `createStoreInfo`, so that a half-filled form outlives a look at another section;
// the form's parts use it with `useStoreInfo`.
import { ElMessage } from 'element-plus'
import { computed, inject, type InjectionKey, provide, reactive, ref, shallowRef, watch } from 'vue'
import {
  type AccessibleStore,
  buildStoreUpdatePayload,
  getAccessibleStores,
  getStoreDetail,
  type StoreRecord,
  updateStoreDetail,
} from '../../api/stores'
import { confirmed } from '../../common/confirmThen'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'
import { usePictureUpload } from '../../common/usePictureUpload'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import {
  complaint,
  differsBetweenDays,
  editedFields,
  formOf,
  type Hours,
  isAlwaysClosed,
  shownHours,
  updatedHours,
} from './storeForm'

/** The stores that the page may edit, and the chosen one's basic information. */
export function makeStoreInfo() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()

  const stores = shallowRef<AccessibleStore[]>([])
  const selectedStoreId = ref(0)
  const storeRecord = shallowRef<StoreRecord | null>(null)
  const loadError = ref('')
  const saving = ref(false)
  const form = reactive(formOf({}))
  const hours = ref<Hours>(['', ''])
  const hoursChanged = ref(false)
  const hoursMixed = ref(false)

  const { loading, latest } = useLatest()
  const logo = usePictureUpload({
    types: ['image/jpeg', 'image/png'],
    refusal: '请选择不超过 5MB 的 JPG 或 PNG 图片',
    onUploaded: address => {
      form.logo = address
      ElMessage.success('图片已上传，请保存设置')
    },
  })
  const canSave = computed(() => storeRecord.value !== null && !loading.value && !saving.value && !logo.uploading)

  async function loadPage(): Promise<void> {
    loadError.value = ''
    try {
      const found = await latest(getAccessibleStores)
      if (!found) return
      stores.value = found
      selectedStoreId.value = (found.find(({ is_default }) => Number(is_default) === 1) ?? found[0])?.id ?? 0
    } catch (error) {
      loadError.value = errorText(error, '请检查网络连接')
      return
    }
    await loadStore()
  }

  async function loadStore(): Promise<void> {
    const id = selectedStoreId.value
    if (!id) return
    loadError.value = ''
    if (storeRecord.value?.id !== id) storeRecord.value = null
    logo.drop()
    try {
      const record = await latest(() => getStoreDetail(id))
      if (record) applyStore(record)
    } catch (error) {
      storeRecord.value = null
      loadError.value = errorText(error, '请检查网络或门店访问权限')
    }
  }

  function applyStore(record: StoreRecord): void {
    const days = record.business_hours ?? []
    storeRecord.value = record
    Object.assign(form, formOf(record))
    hours.value = shownHours(days)
    hoursMixed.value = differsBetweenDays(days)
    hoursChanged.value = false
  }

  async function save(): Promise<void> {
    const record = storeRecord.value
    if (!record || !canSave.value || !permissions.hasPermission('laundry_store_edit')) return
    const problem = complaint(form, hours.value)
    if (problem) {
      ElMessage.warning(problem)
      return
    }

    saving.value = true
    // Noted before anything is awaited: another store may be chosen meanwhile, whose values then fill the form.
    const edited = editedFields(form, formOf(record))
    const range = hours.value
    const areChanged = hoursChanged.value
    try {
      // The record may have been changed elsewhere since it was loaded here.
      const current = await getStoreDetail(record.id)
      const days = current.business_hours ?? []
      if (areChanged && differsBetweenDays(days) && !(await confirmed(oneRangeForAll))) return
      const business_hours = updatedHours(days, range, areChanged)
      await updateStoreDetail(record.id, buildStoreUpdatePayload(current, { ...edited, business_hours }))
      ElMessage.success('门店信息已保存')
      if (areChanged && isAlwaysClosed(days)) ElMessage.warning('当前全部为休息日，营业时间未更改')
      if (selectedStoreId.value === record.id) await loadStore()
    } catch (error) {
      ElMessage.error(errorText(error, '保存失败，请稍后重试'))
    } finally {
      saving.value = false
    }
  }

  const mayLoad = computed(
    () =>
      auth.workspaceType === 'STORE' &&
      permissions.hasAllPermissions(['laundry_store_access_list', 'laundry_store_info']),
  )
  watch(mayLoad, () => mayLoad.value && !stores.value.length && !loading.value && loadPage(), { immediate: true })

  return {
    stores,
    selectedStoreId,
    storeRecord,
    loading,
    loadError,
    saving,
    canSave,
    form,
    hours,
    hoursChanged,
    hoursMixed,
    logo,
    loadPage,
    loadStore,
    save,
  }
}

const oneRangeForAll = {
  title: '确认营业时间',
  text: '当前各日营业时间不同，保存后会将新时间应用到已有营业日，休息日保持不变。确认继续吗？',
}

export type StoreInfo = ReturnType<typeof createStoreInfo>

const storeInfoKey: InjectionKey<StoreInfo> = Symbol('store information')

export function createStoreInfo() {
  const storeInfo = reactive(makeStoreInfo())
  provide(storeInfoKey, storeInfo)
  return storeInfo
}

export function useStoreInfo(): StoreInfo {
  const storeInfo = inject(storeInfoKey)
  if (!storeInfo) throw new Error('useStoreInfo works only inside the settings page')
  return storeInfo
}
