import { ElMessage } from 'element-plus'
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { storedSlotCode } from '../../../../bridge/slot-codes'
import {
  type ConveyorLocation,
  locateConveyorItem,
  moveConveyorItem,
  releaseConveyorItem,
} from '../../../api/conveyors'
import { getOrderItemReadyOptions } from '../../../api/garments'
import { carryOut } from '../../../common/deeds/carryOut'
import { useIsLeft } from '../../../common/deeds/useIsLeft'
import { errorText } from '../../../common/values/errorText'
import { forget, isSaid, remind } from '../../../common/reminders/remind'
import { useLatest } from '../../../common/useLatest'
import { askReason } from '../../askReason'
import { placementOf, placeOf } from '../../orderReminders'
import { useFreeSlots } from '../../slots/useFreeSlots'
import { actOrLocate, giveSlot } from './hangingDeeds'
import { locationText, rackable } from './hangingRules'
import type { ConveyorPanelState } from '../useConveyorPanel'

export type ScanMode = 'rack' | 'locate' | 'move'

interface Found {
  code: string
  location: ConveyorLocation
  /** The ids of the lines that take the garment. */
  lineIds: number[]
}

/**
 * The subject of the reminders about hanging up the garment. Those about a garment that is still being washed end when
 * its order shows it ready; those about a ready one end when it is looked up.
 */
const hangingOf = (item: ConveyorLocation['item']) =>
  item.item_status === 'PROCESSING' ? placementOf(item) : placeOf(item)

/** One garment is scanned, and then hung up, found, moved or taken down. */
export function useConveyorScan(panel: ConveyorPanelState) {
  const mode = ref<ScanMode>('rack')
  const code = ref('')
  const found = shallowRef<Found | null>(null)
  const complaint = ref('')
  const { loading: looking, latest, drop } = useLatest()
  const acting = ref(false)
  const busy = computed(() => looking.value || acting.value)
  const isLeft = useIsLeft()

  /** The line to which a garment is moved, and the text by which its slot is searched for. */
  const target = reactive({ lineId: 0, keyword: '' })
  const slots = useFreeSlots(
    () => {
      if (!panel.may('laundry_conveyor_slot_list')) return 0
      return canRack.value ? panel.lineId : canMove.value ? target.lineId : 0
    },
    () => storedSlotCode(target.keyword),
  )

  /** The working lines that take the garment. */
  const matchingLines = computed(() =>
    panel.lines.filter(({ id, status }) => status === 1 && found.value?.lineIds.includes(id)),
  )
  const thisLineTakesIt = computed(() => found.value?.lineIds.includes(panel.lineId) ?? false)
  const isReadying = computed(() => found.value?.location.item.item_status === 'PROCESSING')
  const canRack = computed(
    () =>
      mode.value === 'rack' &&
      found.value !== null &&
      rackable(found.value.location) &&
      thisLineTakesIt.value &&
      panel.may('laundry_conveyor_rack') &&
      (!isReadying.value || panel.may('laundry_order_item_ready')),
  )
  const canMove = computed(
    () => mode.value === 'move' && Boolean(found.value?.location.located) && panel.may('laundry_conveyor_move'),
  )

  // When a garment is moved, a chosen slot that is no longer free is cleared, and the clerk chooses another one. When
  // it is hung up, the slot stays: there, an empty choice means any free slot.
  watch(
    () => slots.list,
    () => {
      if (mode.value === 'move' && !slots.slot && !slots.complaint) slots.chosen = ''
    },
  )

  async function read(text: string): Promise<Found> {
    const location = await locateConveyorItem(text)
    if (location.item.store_id !== panel.storeId) throw new Error('该衣物不属于当前门店，请切换门店后重试')
    const { conveyors } = await getOrderItemReadyOptions(location.item.id)
    return { code: text, location, lineIds: conveyors.map(({ id }) => id) }
  }

  async function lookup(text = code.value.trim()): Promise<void> {
    if (!text || busy.value) return
    found.value = null
    complaint.value = ''
    try {
      const answer = await latest(() => read(text))
      if (!answer) return
      found.value = answer
      const { item } = answer.location
      forget(placeOf(item))
      if (item.item_status !== 'PROCESSING') forget(placementOf(item))
      if (!matchingLines.value.some(({ id }) => id === target.lineId)) target.lineId = matchingLines.value[0]?.id ?? 0
      void slots.load()
    } catch (error) {
      complaint.value = errorText(error, '查找衣物失败')
    }
  }

  function choose(next: ScanMode): void {
    emptyCard()
    mode.value = next
    code.value = ''
    target.keyword = ''
    void slots.load()
  }

  /** Does something with a garment. The result is always told, and shown on the card if that still has the garment. */
  async function carry(
    garment: Found,
    act: () => Promise<ConveyorLocation | null>,
    done: (location: ConveyorLocation) => string,
    failure: string,
  ): Promise<void> {
    if (acting.value) return
    const number = garment.location.item.item_code
    const hasSlot = Boolean(slots.chosen)
    const isDone = await carryOut({
      async act() {
        const location = await act()
        forget(placementOf(garment.location.item))
        if (found.value === garment) found.value = location && { ...garment, location }
        return location
      },
      done: location => {
        const text = location ? done(location) : ''
        // The clerk may have come back to this tab, and hold the next garment, which would end up in this one's slot.
        return text && isLeft() ? `衣物 ${number}：${text}` : text
      },
      failure,
      name: hangingOf(garment.location.item),
      number,
      busy: acting,
    })
    if (!isDone) {
      // A clerk who has turned to something else takes the slot for granted, and has hung the garment there.
      if (hasSlot && found.value !== garment) remindToScan(garment)
      const now = await read(garment.code).catch(() => null)
      if (now && found.value === garment) found.value = now
    }
    await panel.changed()
  }

  function isSlotWrong(): boolean {
    if (!slots.complaint) return false
    ElMessage.warning(slots.complaint)
    // A search text that doesn't fit the typed slot was meant for the former garment, and hides this slot. One that
    // fits it stays: it may not have been searched for yet.
    if (!slots.loading && !String(slots.chosen).endsWith(target.keyword)) target.keyword = ''
    slots.lookAgain()
    return true
  }

  async function rack(): Promise<void> {
    const garment = found.value
    if (!garment || !canRack.value || panel.line?.status !== 1 || isSlotWrong()) return
    const placement = { conveyor_id: panel.lineId, slot_id: Number(slots.chosen) }
    await carry(
      garment,
      async () => {
        const location = await giveSlot(garment.code, garment.location, placement)
        const { item } = garment.location
        const number = item.item_code
        if (!location) {
          remind(`${number} 已分配挂位，但新挂位读取失败，请重新查找`, { about: placeOf(item), number })
        }
        return location
      },
      location => (location.located ? `挂位分配成功：${locationText(location)}` : '已放入普通待取区'),
      '挂位分配失败',
    )
  }

  async function move(): Promise<void> {
    const garment = found.value
    const { slot } = slots
    if (!garment || !canMove.value || isSlotWrong() || !slot) return
    await carry(
      garment,
      () =>
        actOrLocate(
          () => moveConveyorItem(garment.code, slot.id, ''),
          garment.code,
          location => location.slot?.slot_code === slot.slot_code,
        ),
      location => `衣物已移至 ${locationText(location)}`,
      '衣物移位失败',
    )
  }

  async function release(): Promise<void> {
    const garment = found.value
    if (!garment?.location.located || busy.value) return
    const reason = await askReason({
      title: '手动释放挂位',
      text: '仅清除挂位绑定，不改变衣物业务状态。请填写释放原因。',
      yes: '确认释放',
      complaint: '请填写释放原因',
    })
    if (!reason) return
    await carry(
      garment,
      () =>
        actOrLocate(
          () => releaseConveyorItem(garment.code, reason),
          garment.code,
          ({ located }) => !located,
        ),
      () => '挂位已释放',
      '释放挂位失败',
    )
  }

  // The garment's place has changed, so the chosen slot was used or is out of date.
  watch(
    () => found.value && locationText(found.value.location),
    () => (slots.chosen = ''),
    // `SlotChoice` still writes a typed text to `chosen` as it leaves the page. This has to come after that.
    { flush: 'post' },
  )

  watch(code, text => {
    if (looking.value) drop()
    if (text.trim() !== found.value?.code) emptyCard()
  })

  function emptyCard(): void {
    remindOfUnconfirmed()
    found.value = null
    complaint.value = ''
  }

  /**
   * Reminds the clerk of a garment whose slot was chosen, but not confirmed. It may hang there, where the books call the
   * slot free.
   */
  function remindOfUnconfirmed(): void {
    if (found.value && slots.chosen && !acting.value) remindToScan(found.value)
  }

  function remindToScan({ location: { item } }: Found): void {
    // A reminder that the last try got no answer stays: the garment may have this place already.
    if (isSaid(hangingOf(item))) return
    const number = item.item_code
    remind(`衣物 ${number} 尚未确认挂位，请重新扫描`, { about: hangingOf(item), number })
  }
  // The screen may be left before the slot is confirmed: for a customer, or after the last garment.
  onScopeDispose(emptyCard)

  return reactive({
    mode,
    choose,
    code,
    found,
    complaint,
    looking,
    acting,
    busy,
    target,
    slots,
    matchingLines,
    thisLineTakesIt,
    canRack,
    canMove,
    lookup,
    rack,
    move,
    release,
  })
}

export type ConveyorScan = ReturnType<typeof useConveyorScan>
