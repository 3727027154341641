import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import {
  closeShift,
  getCurrentShift,
  getShiftPage,
  openShift,
  previewShift,
  type ShiftRecord,
  type ShiftStatement,
  type ShiftStatus,
} from '../../api/shifts'
import { errorText } from '../../common/values/errorText'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { useLatest } from '../../common/useLatest'
import { usePagedList } from '../../common/lists/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'

const failureText = (error: unknown) => errorText(error, '请求失败，请检查网络后重试')

/** The current store's shifts: the one that runs, and those before. */
export function useShifts() {
  const auth = useAuthStore()
  const { hasPermission: may } = usePermissionStore()

  /** The running shift. Null: there is none, and the screen says so; undefined: that isn't known. */
  const current = shallowRef<ShiftRecord | null>()
  const preview = shallowRef<ShiftStatement>()
  /** The statement of the last shift that was closed on this screen, or found closed; none while another one runs. */
  const result = shallowRef<ShiftStatement>()
  const failure = ref('')
  const { loading, latest, drop } = useLatest()

  const status = ref<ShiftStatus | ''>('CLOSED')
  const history = usePagedList(query => getShiftPage(auth.currentStoreId, query), {
    filters: () => ({ status: status.value }),
    failure: '请求失败，请检查网络后重试',
  })
  const loadHistory = async (page?: number) => {
    if (may('laundry_shift_list') && auth.currentStoreId) await history.load(page)
  }

  /** Shows the newest state. Answers that are still on their way are older, and are dropped. */
  function show(shift: ShiftRecord | null, statement?: ShiftStatement): void {
    drop()
    failure.value = ''
    current.value = statement?.status === 'CLOSED' ? null : shift
    preview.value = statement?.is_snapshot ? undefined : statement
    result.value = statement?.is_snapshot ? statement : current.value ? undefined : result.value
  }

  async function read(request: () => Promise<[shift: ShiftRecord | null, statement?: ShiftStatement]>): Promise<void> {
    failure.value = ''
    try {
      const answer = await latest(request)
      if (answer) show(...answer)
    } catch (error) {
      current.value = preview.value = undefined
      failure.value = failureText(error)
    }
  }

  async function loadCurrent(): Promise<void> {
    const storeId = auth.currentStoreId
    if (!may('laundry_shift_current') || !storeId) return
    await read(async () => {
      const shift = (await getCurrentShift(storeId)) ?? null
      return [shift, shift && may('laundry_shift_preview') ? await previewShift(storeId, shift.id) : undefined]
    })
  }

  /** Called when the closing dialog is left after a try that failed: the preview tells whether the shift was closed. */
  async function lookWhetherClosed(shift: ShiftRecord): Promise<void> {
    await read(async () => [shift, await previewShift(auth.currentStoreId, shift.id)])
    // Another till may have closed it, and begun the next one.
    if (result.value) await loadAll()
  }

  const loadAll = () => Promise.all([loadCurrent(), loadHistory()])

  /** Changes with every change of the store. What was begun under another number concerns the former store. */
  const visit = ref(0)
  onWorkplaceChange(() => {
    visit.value++
    drop()
    current.value = preview.value = result.value = undefined
    failure.value = ''
    history.clear()
    void loadAll()
  })

  /** Answers with what went wrong; empty if nothing did. After a failure a shift may run all the same. */
  async function open(remark: string): Promise<string> {
    const here = visit.value
    try {
      const shift = await openShift(auth.currentStoreId, remark.trim())
      if (here !== visit.value) return ''
      show(shift)
      ElMessage.success('班次已开始')
      void Promise.all([loadCurrent(), loadHistory(1)])
      return ''
    } catch (error) {
      return failureText(error)
    }
  }

  /** Answers with what went wrong; empty if nothing did. After a failure the shift may be closed all the same. */
  async function close(shift: ShiftRecord, remark: string): Promise<string> {
    const here = visit.value
    try {
      const statement = await closeShift(auth.currentStoreId, shift.id, remark.trim())
      if (here !== visit.value) return ''
      show(null, statement)
      ElMessage.success('交班结果已保存')
      void loadHistory(1)
      return ''
    } catch (error) {
      return `${failureText(error)}。请刷新预览核实班次结果后再操作。`
    }
  }

  return reactive({
    visit,
    current,
    preview,
    result,
    shown: computed(() => preview.value ?? result.value ?? current.value),
    failure,
    loading,
    history,
    status,
    showStatus(chosen: ShiftStatus | ''): void {
      status.value = chosen
      void history.search()
    },
    may,
    show,
    loadAll,
    lookWhetherClosed,
    open,
    close,
  })
}

export type Shifts = ReturnType<typeof useShifts>
