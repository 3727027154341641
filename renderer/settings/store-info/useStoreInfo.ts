import { ElMessage } from 'element-plus'
import { computed, reactive, ref, watch } from 'vue'
import { getAccessibleStores, getStoreDetail } from '../../api/stores'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmed } from '../../common/deeds/confirmThen'
import { takeChanges } from '../../common/deeds/saveOver'
import { saveStoreRecord } from '../../common/deeds/saveStoreRecord'
import { formChanges } from '../../common/deeds/useLeaveQuestion'
import { useLoaded } from '../../common/useLoaded'
import { usePictureUpload } from '../../common/files/usePictureUpload'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import {
  complaint,
  differsBetweenDays,
  formOf,
  type Hours,
  isAlwaysClosed,
  place,
  shownHours,
  type StoreForm,
  updatedHours,
} from './storeForm'

/**
 * The stores that the settings page can edit, and the basic information of the chosen one. It belongs to the page, so
 * that typed changes are kept while another section is shown.
 */
export function useStoreInfo() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()

  const stores = useLoaded(getAccessibleStores, '请检查网络连接')
  const selectedStoreId = ref(0)
  const record = useLoaded(() => getStoreDetail(selectedStoreId.value), '请检查网络或门店访问权限')
  const loading = computed(() => stores.loading || record.loading)

  const form = reactive(formOf({}))
  let filled: Partial<StoreForm> = {}
  const hours = ref<Hours>(['', ''])
  const hoursChanged = ref(false)
  const { isChanged, beginAnew } = formChanges(() => [form, hours.value])
  const hoursMixed = computed(() => differsBetweenDays(record.data?.business_hours ?? []))
  const logo = usePictureUpload({
    types: ['image/jpeg', 'image/png'],
    refusal: '请选择不超过 5MB 的 JPG 或 PNG 图片',
    onUploaded: address => {
      form.logo = address
      ElMessage.success('图片已上传，请保存设置')
    },
  })
  const saving = ref(false)
  const canSave = computed(() => !!record.data && !record.failure && !loading.value && !saving.value && !logo.uploading)

  async function loadPage(): Promise<void> {
    record.clear()
    await stores.load()
    const found = stores.data ?? []
    await selectStore((found.find(({ is_default }) => Number(is_default) === 1) ?? found[0])?.id ?? 0)
  }

  async function selectStore(id: number): Promise<void> {
    selectedStoreId.value = id
    record.clear()
    logo.drop()
    if (id) await record.load()
  }

  watch(
    () => record.data,
    store => {
      if (!store) return
      filled = formOf(store)
      Object.assign(form, filled)
      hours.value = shownHours(store.business_hours ?? [])
      hoursChanged.value = false
      beginAnew()
    },
    { flush: 'sync' },
  )

  function changeHours(range: Hours): void {
    hours.value = range
    hoursChanged.value = true
  }

  /** After a store was saved: the window's header and the page's own choice of stores show its name, too. */
  function refreshStores(): void {
    void stores.refresh()
    void auth.refreshStores().catch(() => ElMessage.warning('门店已保存，请刷新页面以更新顶部门店名称'))
  }

  async function save(): Promise<void> {
    const shown = record.data
    if (!shown || !canSave.value || !permissions.hasPermission('laundry_store_edit')) return
    const problem = complaint(form, hours.value)
    if (problem) {
      ElMessage.warning(problem.text)
      return
    }
    if (hoursMixed.value && hoursChanged.value && !(await confirmed(oneRangeForAll))) return

    // Noted now: another store may be chosen during the save, whose values then fill the form.
    const edited = takeChanges(form, filled, [place])
    const range = hours.value
    const areChanged = hoursChanged.value
    const isSaved = await carryOut({
      act: () =>
        saveStoreRecord(shown.id, store => ({
          ...edited(store),
          business_hours: updatedHours(store.business_hours, range, areChanged),
        })),
      done: '门店信息已保存',
      failure: '保存失败，请稍后重试',
      name: `保存门店“${shown.store_name}”`,
      busy: saving,
    })
    if (!isSaved) return
    refreshStores()
    if (selectedStoreId.value !== shown.id) return
    if (areChanged && isAlwaysClosed(shown.business_hours ?? [])) ElMessage.warning('当前全部为休息日，营业时间未更改')
    beginAnew()
    await record.load()
  }

  const mayLoad = computed(
    () =>
      auth.workspaceType === 'STORE' &&
      permissions.hasAllPermissions(['laundry_store_access_list', 'laundry_store_info']),
  )
  watch(mayLoad, () => mayLoad.value && !stores.data?.length && !loading.value && loadPage(), { immediate: true })

  return reactive({
    stores: computed(() => stores.data ?? []),
    selectedStoreId,
    hasStore: computed(() => !!record.data),
    loading,
    failure: computed(() => stores.failure || record.failure),
    saving,
    canSave,
    form,
    hours,
    hoursMixed,
    isUnsaved: computed(() => !!record.data && !saving.value && isChanged()),
    logo,
    loadPage,
    refreshStores,
    selectStore,
    changeHours,
    save,
  })
}

export type StoreInfo = ReturnType<typeof useStoreInfo>

const oneRangeForAll = {
  title: '确认营业时间',
  text: '当前各日营业时间不同，保存后会将新时间应用到已有营业日，休息日保持不变。确认继续吗？',
}
