import { ElMessage } from 'element-plus'
import { computed, nextTick, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { storedSlotCode } from '../../../../bridge/slot-codes'
import {
  type ConveyorLocation,
  locateConveyorItem,
  moveConveyorItem,
  releaseConveyorItem,
} from '../../../api/conveyors'
import { getOrderItemReadyOptions } from '../../../api/garments'
import { askReason } from '../../../common/deeds/askReason'
import { carryOut } from '../../../common/deeds/carryOut'
import { useIsLeft } from '../../../common/deeds/useIsLeft'
import { errorText } from '../../../common/values/errorText'
import { forget, isSaid, remind } from '../../../common/reminders/remind'
import { useLatest } from '../../../common/useLatest'
import { placementOf, placeOf } from '../../orderReminders'
import { useFreeSlots } from '../../useFreeSlots'
import { actOrLocate, giveSlot } from './hangingDeeds'
import { locationText, rackable } from './hangingRules'
import type { ConveyorPanelState } from '../useConveyorPanel'

export type ScanMode = 'rack' | 'locate' | 'move'

interface Found {
  code: string
  location: ConveyorLocation
  /** The lines that take it. */
  lineIds: number[]
}

/** What is said of its place ends when its order shows it ready; where it was so before, when it is looked for. */
const hangingOf = (item: ConveyorLocation['item']) =>
  item.item_status === 'PROCESSING' ? placementOf(item) : placeOf(item)

/** One garment is scanned, and then hung up, found, moved or taken down. */
export function useGarmentScan(panel: ConveyorPanelState) {
  const mode = ref<ScanMode>('rack')
  const code = ref('')
  const found = shallowRef<Found | null>(null)
  const complaint = ref('')
  const { loading: looking, latest, drop } = useLatest()
  const asking = ref(false)
  const acting = ref(false)
  const busy = computed(() => looking.value || acting.value || asking.value)
  const isLeft = useIsLeft()

  /** Where a garment is moved, and the search for its slot. */
  const target = reactive({ lineId: 0, keyword: '' })
  const slots = useFreeSlots(
    () => {
      if (!panel.may('laundry_conveyor_slot_list')) return 0
      return canRack.value ? panel.lineId : canMove.value ? target.lineId : 0
    },
    () => storedSlotCode(target.keyword),
  )

  /** Only of lines in order, and only those that take the garment. */
  const matchingLines = computed(() =>
    panel.lines.filter(({ id, status }) => status === 1 && found.value?.lineIds.includes(id)),
  )
  const lineTakesIt = computed(() => found.value?.lineIds.includes(panel.lineId) ?? false)
  const isReadying = computed(() => found.value?.location.item.item_status === 'PROCESSING')
  const canRack = computed(
    () =>
      mode.value === 'rack' &&
      found.value !== null &&
      rackable(found.value.location) &&
      lineTakesIt.value &&
      panel.may('laundry_conveyor_rack') &&
      (!isReadying.value || panel.may('laundry_order_item_ready')),
  )
  const canMove = computed(
    () => mode.value === 'move' && Boolean(found.value?.location.located) && panel.may('laundry_conveyor_move'),
  )

  // The chosen slot has gone, and the clerk chooses anew. Not to hang a garment up: there, no choice means any slot.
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

  /** Its label was scanned beside the field. */
  async function lookupNext(label: string): Promise<void> {
    target.keyword = ''
    if (acting.value) return void ElMessage.warning({ message: '上一件尚未处理完，请重新扫描', grouping: true })
    code.value = label
    await nextTick()
    await lookup()
  }

  function choose(next: ScanMode): void {
    emptyCard()
    mode.value = next
    code.value = ''
    target.keyword = ''
    void slots.load()
  }

  /** How it ended is told in any case; the card takes it only while it shows this garment. */
  async function carry(
    garment: Found,
    act: () => Promise<ConveyorLocation | null>,
    done: (location: ConveyorLocation) => string,
    failure: string,
  ): Promise<void> {
    if (acting.value) return
    const isDone = await carryOut({
      async act() {
        const location = await act()
        forget(placementOf(garment.location.item))
        if (found.value === garment) found.value = location && { ...garment, location }
        return location
      },
      done: location => (location ? done(location) : ''),
      failure,
      name: hangingOf(garment.location.item),
      busy: acting,
    })
    if (!isDone) {
      if (isLeft()) remindOfUnconfirmed()
      const now = await read(garment.code).catch(() => null)
      if (now && found.value === garment) found.value = now
    }
    await panel.changed()
  }

  function isSlotWrong(): boolean {
    if (!slots.complaint) return false
    ElMessage.warning(slots.complaint)
    // A search for the former garment's slot hides the others. One for this slot may not have been made yet.
    if (!slots.loading && !String(slots.chosen).endsWith(target.keyword)) target.keyword = ''
    slots.lookAgain()
    return true
  }

  async function rack(): Promise<void> {
    const garment = found.value
    if (!garment || !canRack.value || panel.line?.status !== 1 || isSlotWrong()) return
    const placement = { conveyor_id: panel.lineId, slot_id: Number(slots.chosen) }
    const chosen = slots.slot
    /** From an earlier try, or by a colleague. */
    const isElsewhere = ({ located, slot }: ConveyorLocation) =>
      Boolean(chosen && located && slot?.slot_code !== chosen.slot_code)
    await carry(
      garment,
      async () => {
        const location = await giveSlot(garment.code, garment.location, placement)
        const { item } = garment.location
        const tell = (text: string) => remind(`${item.item_code} ${text}`, 'warning', placeOf(item))
        if (!location) tell('已分配挂位，但新挂位读取失败，请重新查找')
        else if (isElsewhere(location)) tell(`已有挂位：${locationText(location)}。如需变更位置，请使用“移位”`)
        return location
      },
      location => {
        if (isElsewhere(location)) return ''
        return location.located ? `挂位分配成功：${locationText(location)}` : '已放入普通待取区'
      },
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
    asking.value = true
    const reason = await askReason({
      title: '手动释放挂位',
      text: '仅清除挂位绑定，不改变衣物业务状态。请填写释放原因。',
      yes: '确认释放',
      complaint: '请填写释放原因',
    }).finally(() => (asking.value = false))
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

  // It hangs elsewhere now: the choice has been carried out, or is out of date.
  watch(
    () => found.value && locationText(found.value.location),
    () => (slots.chosen = ''),
    // After the page is drawn: a list that leaves it (`SlotChoice`) still writes here what was typed into it.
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

  /** The first Ctrl + Enter only takes the slot from its list. Whoever goes on then has hung the garment there. */
  function remindOfUnconfirmed(): void {
    const item = found.value?.location.item
    // What was left in doubt stays said: it may hang there.
    if (!item || !slots.chosen || acting.value || isSaid(hangingOf(item))) return
    remind(`衣物 ${item.item_code} 尚未确认挂位，请重新扫描`, 'warning', hangingOf(item))
  }
  // A customer comes, or it was the last one.
  onScopeDispose(remindOfUnconfirmed)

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
    lineTakesIt,
    canRack,
    canMove,
    lookup,
    lookupNext,
    rack,
    move,
    release,
  })
}

export type GarmentScan = ReturnType<typeof useGarmentScan>
