import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  completeFactoryHandover,
  type FactoryHandover,
  type FactoryHandoverItem,
  type FactoryOrder,
  getFactoryHandoverDetail,
  getFactoryInboundOrders,
  getFactoryOrderDetail,
  scanFactoryHandover,
} from '../../api/factory'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmed } from '../../common/deeds/confirmThen'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { forget } from '../../common/reminders/remind'
import { isRefusal } from '../../core/client'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { isRecentFactoryScan, type RecentFactoryScan } from '../factoryScan'
import { type ScanOutcome, useScanQueue } from '../scanning/useScanQueue'
import { isDifference, isHere, knowsScan, type RowFilter, scanOutcome, takesGarments } from './sheetRules'

/** Checks garments into the factory, bag by bag: they are scanned against the sheet that the store has sent along. */
export function useCheckIn() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const keyword = ref('')
  const pending = usePagedList(query => getFactoryInboundOrders(auth.currentFactoryId, query), {
    failure: '待入厂加工单加载失败',
    keepRowsOnFailure: true,
    filters: () => ({ keyword: keyword.value || undefined }),
  })

  const opened = shallowRef<FactoryOrder | null>(null)
  const bag = useLoaded(() => readBag(opened.value?.id ?? 0), '交接详情加载失败')
  const sheet = computed(() => bag.data?.sheet)
  const isLeft = useIsLeft()
  const isOpen = ({ id }: FactoryHandover) => !isLeft() && sheet.value?.id === id
  const queue = useScanQueue('入厂扫码失败')
  /** The last scan of a planned garment. If the label of another one is read twice, its warning must stay. */
  let recent: RecentFactoryScan | null = null
  const filter = ref<RowFilter>('all')
  const search = ref('')
  const photographed = shallowRef<FactoryHandoverItem | null>(null)
  const completing = ref(false)

  function open(order: FactoryOrder | null): void {
    opened.value = order
    bag.clear()
    queue.forget()
    recent = null
    photographed.value = null
    filter.value = 'all'
    search.value = ''
    if (order) void bag.load()
  }

  // When the list has been read, its first bag is opened, unless the open one is still in it or its garments are being
  // photographed: the workbench would be gone, and the label for the next photo would be scanned into another bag.
  watch(
    () => pending.answered,
    page => {
      const isKept = photographed.value || pending.rows.some(({ id }) => id === opened.value?.id)
      if (isKept || !page) return
      open(pending.rows[0] ?? null)
    },
  )

  /** Shows an answer if its sheet is still the open one, and tells whether it is. */
  function show(answered: FactoryHandover): boolean {
    const shown = bag.data
    if (shown?.sheet.id !== answered.id) return false
    bag.data = { ...shown, sheet: answered }
    // A scan whose answer got lost may have been carried out after all; then it no longer counts as failed.
    for (const row of answered.items ?? []) if (isHere(row)) queue.dismiss(row.item_code)
    return true
  }

  async function look(sheetId: number): Promise<FactoryHandover> {
    const found = await getFactoryHandoverDetail(sheetId)
    show(found)
    return found
  }

  /** After a failure the sheet is read again: the change may have been made, or a colleague has closed the sheet. */
  async function actOrLook(
    sheetId: number,
    act: () => Promise<FactoryHandover>,
    isDone: (found: FactoryHandover, isRefused: boolean) => boolean,
  ): Promise<FactoryHandover> {
    try {
      return await act()
    } catch (error) {
      const found = await look(sheetId).catch(() => undefined)
      if (!found || !isDone(found, isRefusal(error))) throw error
      return found
    }
  }

  async function signIn(sheetId: number, code: string): Promise<ScanOutcome | undefined> {
    if (sheet.value?.id === sheetId && isRecentFactoryScan(recent, code, Date.now())) {
      return { type: 'info', text: '该衣物刚刚已经扫描，请继续扫描下一件' }
    }
    const answered = await actOrLook(
      sheetId,
      () => scanFactoryHandover(sheetId, code),
      (found, isRefused) => !isRefused && knowsScan(found, code),
    )
    const outcome = scanOutcome(answered, code)
    const isOpen = show(answered)
    // If the bag is being read right now, that answer may lack this garment, so it is read again.
    if (bag.loading) void bag.reload()
    if (outcome.type !== 'success') return outcome
    // If another bag is open by now, a success message would seem to be about a garment of that one.
    if (!isOpen) return undefined
    recent = { code, scannedAt: Date.now() }
    return outcome
  }

  const canScan = computed(
    () => takesGarments(sheet.value) && permissions.hasPermission('laundry_factory_handover_scan'),
  )
  const canComplete = computed(
    () => takesGarments(sheet.value) && permissions.hasPermission('laundry_factory_handover_complete'),
  )

  const canTakePhoto = computed(() =>
    permissions.hasAllPermissions([
      'laundry_factory_order_item_image_list',
      'laundry_factory_order_item_image_authorize',
      'laundry_factory_order_item_image_add',
    ]),
  )

  function scan(code: string): void {
    const id = sheet.value?.id
    if (id && canScan.value && !completing.value) queue.add(code, () => signIn(id, code))
  }

  /** Every garment that wasn't scanned is missing from then on, so the last scans are awaited first. */
  async function complete(): Promise<void> {
    const id = sheet.value?.id
    if (!id || !canComplete.value || completing.value) return
    completing.value = true
    try {
      await queue.settled()
      // Colleagues scan into the same sheet, and may have closed it.
      const counted = await look(id).catch(() => sheet.value)
      // If the look failed, this is the open sheet, which may be another bag's by now.
      if (counted?.id !== id) return
      const name = `完成入厂盘点 ${counted.handover_no}`
      if (counted.status === 'RECEIVED') {
        // Perhaps by an earlier try that got no answer, of which a reminder still speaks.
        forget(name)
        return tell(counted)
      }
      if (!isOpen(counted) || !canComplete.value) return
      const isSure = await confirmed({
        title: '完成入厂盘点',
        text: `计划 ${counted.planned_count} 件，当前已扫描 ${counted.actual_count} 件。未扫描衣物将记为缺失差异，是否完成盘点？`,
        yes: '确认完成',
        no: '继续扫码',
        danger: true,
      })
      if (!isSure) return
      await carryOut({ act: () => close(counted), failure: '完成入厂盘点失败', name })
    } finally {
      completing.value = false
    }
  }

  async function close({ id, status }: FactoryHandover): Promise<void> {
    const closed = await actOrLook(
      id,
      () => completeFactoryHandover(id),
      // A refusal may mean that a colleague has closed the sheet already. Without an answer, a new state is a success.
      (found, isRefused) => found.status === 'RECEIVED' || (!isRefused && found.status !== status),
    )
    show(closed)
    tell(closed)
  }

  function tell(closed: FactoryHandover): void {
    // Without its number, the message would seem to be about the bag that is open by now.
    const whose = isOpen(closed) ? '' : `${closed.handover_no}：`
    if (closed.status === 'RECEIVED') {
      ElMessage.success(`${whose}本批衣物已完成入厂签收`)
      // The finished bag has left the list, so a search for it would show nothing: the search is cleared, unless it has
      // found the bag that is open by now.
      const isSearched = isOpen(closed) && keyword.value !== ''
      if (isSearched) keyword.value = ''
      void (isSearched ? pending.search() : pending.load())
    } else {
      ElMessage.warning(`${whose}盘点完成，发现 ${closed.diff_count} 件交接差异`)
    }
  }

  onWorkplaceChange(factoryId => {
    open(null)
    pending.clear()
    if (factoryId > 0) void pending.search()
  })

  return reactive({
    keyword,
    pending,
    opened,
    bag,
    sheet,
    rows: computed(() => sheet.value?.items ?? []),
    differences: computed(() => (sheet.value?.items ?? []).filter(isDifference)),
    queue,
    filter,
    search,
    completing,
    canScan,
    canComplete,
    canTakePhoto,
    photographed,
    open,
    scan,
    complete,
    /** Opens the photos of a garment's state on arrival. Extra garments belong to no order that could keep them. */
    photograph(row: FactoryHandoverItem): void {
      if (canTakePhoto.value && row.factory_order_item_id > 0) photographed.value = row
    },
    showDifferences(): void {
      search.value = ''
      filter.value = 'difference'
    },
  })
}

export type CheckIn = ReturnType<typeof useCheckIn>

async function readBag(orderId: number): Promise<{ order: FactoryOrder; sheet: FactoryHandover }> {
  const order = await getFactoryOrderDetail(orderId)
  const sent = order.handovers?.find(({ handover_type }) => handover_type === 'SEND_TO_FACTORY')
  if (!sent) throw new Error('当前加工单缺少送厂交接单')
  return { order, sheet: await getFactoryHandoverDetail(sent.id) }
}
