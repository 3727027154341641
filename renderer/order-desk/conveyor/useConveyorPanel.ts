import { createEventHook } from '@vueuse/core'
import { computed, onActivated, onDeactivated, onMounted, reactive, ref, shallowRef, watch } from 'vue'
import { storedSlotCode } from '../../../bridge/slot-codes'
import { type ConveyorSlot, type ConveyorSlotStatus, getConveyorOptions } from '../../api/conveyors'
import { garmentCode } from '../../common/input/garmentCode'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { changeSlotStatus } from './slotStatus'

/** What the sections of one store's conveyor panel share. Another store has a panel of its own. */
export function useConveyorPanel() {
  const storeId = useAuthStore().currentStoreId
  const permissions = usePermissionStore()
  const options = useLoaded(getConveyorOptions, '输送线数据加载失败')
  const lines = computed(() => (options.data?.conveyors ?? []).filter(({ store_id }) => store_id === storeId))

  /** The chosen line; 0: none. A line that was just made is chosen before `lines` has it. */
  const lineId = ref(0)
  watch(
    lines,
    ([first]) => {
      if (!lines.value.some(({ id }) => id === lineId.value)) lineId.value = first?.id ?? 0
    },
    { flush: 'sync' },
  )
  /** The slot overview and the table have the same filters. */
  const filters = reactive({ status: -1 as ConveyorSlotStatus | -1, keyword: '' })
  const selectedSlot = shallowRef<ConveyorSlot | null>(null)
  const changes = createEventHook<void>()

  async function refresh(): Promise<void> {
    if (!storeId) return
    const isFirst = !options.data
    await options.load()
    if (!isFirst && !options.failure) await changes.trigger()
  }

  function chooseLine(id: number): void {
    lineId.value = id
    selectedSlot.value = null
  }

  async function setStatus(slot: ConveyorSlot, status: 0 | 2 | 3): Promise<void> {
    const isDone = await changeSlotStatus(slot, status, () => void changes.trigger())
    if (isDone && selectedSlot.value === slot) selectedSlot.value = null
  }

  return reactive({
    /** All of the keys are held. */
    may: (...keys: string[]) => permissions.hasAllPermissions(keys),
    storeId,
    options,
    lines,
    lineId,
    line: computed(() => lines.value.find(({ id }) => id === lineId.value)),
    chooseLine,
    filters,
    /** The filters as the back-end reads them. */
    slotQuery: () => ({ status: filters.status, keyword: storedSlotCode(garmentCode(filters.keyword)) }),
    selectedSlot,
    selectSlot: (slot: ConveyorSlot | null) => void (selectedSlot.value = slot),
    setStatus,
    refresh,
    changed: () => changes.trigger(),
    onChanged: changes.on,
  })
}

export type ConveyorPanelState = ReturnType<typeof useConveyorPanel>

/** For a section: calls `read` with page 1 whenever it is shown, and without a page after each change meanwhile. */
export function whenShown(panel: ConveyorPanelState, read: (page?: number) => unknown): void {
  let isShown = false
  function show(): void {
    if (!isShown) void read(1)
    isShown = true
  }
  // A part that is added to a section while it is shown gets no `activated` from Vue.
  onMounted(show)
  onActivated(show)
  onDeactivated(() => (isShown = false))
  panel.onChanged(() => (isShown ? read() : undefined))
}
