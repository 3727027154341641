import { until } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { resolveGarmentQr, type GarmentScanResult, type ReadyPlacement } from '../../api/garments'
import type { LaundryOrderItem } from '../../api/orders'
import { carryOut } from '../../common/deeds/carryOut'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { errorText } from '../../common/values/errorText'
import { forget, isSaid, remind } from '../../common/reminders/remind'
import { tellNewest } from '../../common/reminders/tellNewest'
import { useLatest } from '../../common/useLatest'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { tagOf } from '../../printing/owedPapers'
import { rackGarment, readGarment } from '../deeds'
import type { OrderDesk } from '../desk/useOrderDesk'
import { tagStored, takeTag } from '../garmentTags'
import { placementOf, placeOf } from '../orderReminders'
import { slotText } from '../orderTexts'
import { useFreeSlots } from '../slots/useFreeSlots'

/** Why a scanned garment can't be stored; empty if it can be, or if it was stored before (READY). */
function rackingObstacle(garment: GarmentScanResult, currentStoreId: number): string {
  const { store_id, item_status, process_mode, factory_status } = garment
  if (store_id !== currentStoreId) return '该衣物不属于当前门店，请切换门店后重试'
  if (item_status === 'READY') return ''
  if (item_status !== 'PROCESSING') return '该衣物当前状态不能执行上挂'
  return process_mode === 'FACTORY' && factory_status !== 'STORE_RECEIVED'
    ? '该工厂代洗衣物尚未完成回店签收，不能上挂'
    : ''
}

const wasStored = '该衣物已经完成上挂，无需重复操作'
const placeText = (item: LaundryOrderItem) => slotText(item) || '普通待取区'

/** One garment after another is scanned and stored, where its customer will collect it; with `given` only that one. */
export function useReadyScan(desk: Pick<OrderDesk, 'list' | 'drawer' | 'changes'>, given?: GarmentScanResult) {
  const auth = useAuthStore()
  const { hasPermission } = usePermissionStore()
  const code = ref('')
  const garment = shallowRef<GarmentScanResult | null>(null)
  /** The garments that were stored, the newest first. */
  const stored = ref<{ garment: GarmentScanResult; place: string }[]>([])
  const saving = ref(false)

  const form = reactive({ conveyorId: 0, useManual: false, reason: '' })
  const slots = useFreeSlots(() => (hasPermission('laundry_conveyor_slot_list') ? form.conveyorId : 0))
  const lines = computed(() => garment.value?.ready_options.conveyors ?? [])
  const needsSlot = computed(() => lines.value.length > 0 && !form.useManual)

  const { loading: resolving, latest: latestScan } = useLatest()
  const isLeft = useIsLeft()

  /** The clerk has tried to confirm the shown garment. It is still shown only if that didn't store it. */
  let isTried = false

  async function scan(text: string): Promise<void> {
    try {
      const found = await latestScan(async () => {
        // Clerks scan the next garment while the one before is still being stored.
        await until(saving).toBe(false)
        return resolveGarmentQr(text)
      })
      if (found) take(found)
    } catch (error) {
      ElMessage.error(errorText(error, '扫码上挂失败'))
    }
  }

  function take(found: GarmentScanResult): void {
    const obstacle = rackingObstacle(found, auth.currentStoreId)
    if (found.item_status !== 'PROCESSING') {
      // The garment in hand was stored after all, by a try without an answer for instance, or can't be stored any more.
      if (garment.value?.item_id === found.item_id) garment.value = null
      forget(placementOf(found))
    }
    if (obstacle) {
      ElMessage.warning(obstacle)
    } else if (found.item_status === 'READY') {
      void showStored(found).then(item => item && forget(placeOf(found)))
      ElMessage.info(wasStored)
      // Its tag is printed if it is owed, or if a reminder says that it couldn't be printed.
      if (takeTag(found.item_id) || forget(tagOf(found.item_id))) void tag(found)
    } else {
      if (garment.value?.item_id !== found.item_id) remindOfUnconfirmed()
      offerPlace(found)
      code.value = ''
      tellNewest('请确认实际存放位置后完成操作', 'info')
    }
  }

  /**
   * Reminds the clerk of the shown garment if it may hang already: its slot was chosen, the reason for having none was
   * typed, or storing it was refused.
   */
  function remindOfUnconfirmed(): void {
    const former = garment.value
    if (!former || saving.value || !(slots.chosen || form.reason || isTried)) return
    const about = placementOf(former)
    const number = former.item_code
    if (!isSaid(about)) remind(`衣物 ${number} 尚未确认存放，请重新扫描`, { about, number })
  }
  // The dialog is closed after the last garment, which may not be confirmed.
  onScopeDispose(remindOfUnconfirmed)

  /** Shows the garment, and proposes the first line that has a free slot. */
  function offerPlace(found: GarmentScanResult): void {
    garment.value = found
    isTried = false
    slots.chosen = ''
    form.useManual = false
    form.reason = ''
    const { conveyors } = found.ready_options
    form.conveyorId = Number((conveyors.find(({ free_slots }) => Number(free_slots) > 0) ?? conveyors[0])?.id ?? 0)
  }

  function complaint(): string {
    const line = lines.value.find(({ id }) => Number(id) === form.conveyorId)
    if (needsSlot.value && !(Number(line?.free_slots) > 0)) {
      return '当前设备没有空闲挂位，请选择其他设备或由管理员确认改放普通待取区'
    }
    if (needsSlot.value) return slots.complaint
    return form.useManual && !form.reason.trim() ? '请填写改放普通待取区的原因' : ''
  }

  function placement(): ReadyPlacement {
    if (form.useManual) return { manual_override: 1, remark: form.reason.trim() }
    if (needsSlot.value) return { conveyor_id: form.conveyorId, slot_id: Number(slots.chosen) }
    return { remark: '已放入普通待取区' }
  }

  /** Shows the garment among the stored ones at once, and its place as soon as its order has been read. */
  async function showStored(placed: GarmentScanResult): Promise<LaundryOrderItem | undefined> {
    const entry = reactive({ garment: placed, place: '' })
    stored.value = [entry, ...stored.value.filter(({ garment }) => garment.item_id !== placed.item_id)]
    const item = await readGarment(placed).catch(() => undefined)
    if (item) entry.place = placeText(item)
    return item
  }

  async function confirm(): Promise<void> {
    const placed = garment.value
    if (!placed || saving.value || resolving.value) return
    isTried = true
    const text = complaint()
    if (text) {
      ElMessage.warning(text)
      if (needsSlot.value) slots.lookAgain()
      return
    }
    forget(placeOf(placed))
    await carryOut({
      async act() {
        const { storage_mode, isNew, needsTag } = await desk.changes.attempt(placed.order_id, () =>
          rackGarment(placed, placement()),
        )
        garment.value = null
        const printed = needsTag && tag(placed)
        void showStored(placed)
        // The next garment may be in a new dialog by now.
        const subject = isLeft() ? `衣物 ${placed.item_code}：` : ''
        if (!isNew) ElMessage.info(subject + wasStored)
        else tellNewest(subject + (storage_mode === 'CONVEYOR' ? '已上挂并分配挂位' : '已放入普通待取区'))
        // Otherwise the next garment's tag could come first, and would be put on this one.
        await printed
      },
      failure: '确认存放失败',
      name: placementOf(placed),
      number: placed.item_code,
      busy: saving,
      reload: () =>
        desk.drawer.shows(placed.order_id) ? desk.changes.reloadWith(placed.order_id) : desk.list.refresh(),
    })
  }

  const tag = ({ item_id, item_code, store_id }: GarmentScanResult) => tagStored({ id: item_id, item_code }, store_id)

  watch([garment, () => form.conveyorId], () => garment.value && slots.load())
  if (given) offerPlace(given)

  return reactive({
    code,
    garment,
    stored,
    resolving,
    busy: computed(() => saving.value || resolving.value),
    lines,
    needsSlot,
    form,
    slots,
    scan,
    confirm,
  })
}

export type ReadyScan = ReturnType<typeof useReadyScan>
