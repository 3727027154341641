import { ElMessage } from 'element-plus'
import { computed, onScopeDispose, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { confirmFactoryOutbound, getFactoryOutboundItems, type OutboundItem } from '../../api/outbound'
import { allRows } from '../../common/lists/allRows'
import { actOrFind, byTheBooks } from '../../common/deeds/actOrFind'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmed } from '../../common/deeds/confirmThen'
import { garmentCode } from '../../common/input/garmentCode'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { useLoaded } from '../../common/useLoaded'
import { useNamedLoss } from '../../common/deeds/useLeaveQuestion'
import { usePagedList } from '../../common/lists/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { type ScanOutcome, useScanQueue } from '../scanning/useScanQueue'
import { useCount } from '../useCount'
import { type ItemFilter, mostAtOnce, type Verified } from './verification'

const listIsFull = `单次最多确认 ${mostAtOnce} 件，请先完成当前核验`

const notWaiting: ScanOutcome = {
  type: 'warning',
  text: '该衣物未完工、已出厂或不在当前工厂权限范围内',
  isRefused: true,
}

interface Work {
  /** The order, represented by any one of its garments; null when nothing waits. */
  order: OutboundItem | null
  /** At most the first 200. */
  items: OutboundItem[]
  total: number
}

/** Sends garments back to the stores, order by order: they are scanned into a list, and leave together. */
export function useDispatch() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const canConfirm = computed(() => permissions.hasPermission('laundry_factory_order_out'))
  const pending = (query: { limit: number; page?: number; factory_order_id?: number; qr_code?: string }) =>
    getFactoryOutboundItems({ mode: 'pending', factory_id: auth.currentFactoryId, page: 1, ...query })

  const anyWaiting = () => pending({ limit: 1 })

  const waiting = useCount(anyWaiting)
  const goneToday = useCount(() =>
    getFactoryOutboundItems({
      mode: 'out',
      factory_id: auth.currentFactoryId,
      page: 1,
      limit: 1,
      start_time: new Date().setHours(0, 0, 0, 0) / 1000,
    }),
  )

  /** The order that was asked for, null for whichever waits. Once its garments are read, `work` has the shown one. */
  const wanted = shallowRef<OutboundItem | null>(null)
  let mayMoveOn = true
  const work = useLoaded(() => findWork(wanted.value, mayMoveOn), '待出厂衣物加载失败')
  const order = computed(() => (work.data ? work.data.order : wanted.value))
  const newList = (): Verified => shallowReactive(new Map())
  const verified = shallowRef(newList())
  // When the screen is left, scans still on their way find that their list is no longer the current one, and give up.
  onScopeDispose(() => begin())
  const notSent = () => (verified.value.size ? `已核验的 ${verified.value.size} 件衣物尚未确认出厂。` : '')
  useNamedLoss(notSent)

  /** Replaces the list of verified garments. Those of the former one may be packed already, and would leave unrecorded. */
  function begin(list = newList()): void {
    if (list !== verified.value && notSent() && !sending.value) ElMessage.warning(`${notSent()}请重新核验。`)
    verified.value = list
  }

  const queue = useScanQueue('扫码核验失败')
  let opening = Promise.resolve()

  async function findWork(asked: OutboundItem | null, orNext: boolean): Promise<Work> {
    const factory_order_id = asked?.factory_order_id
    if (factory_order_id) {
      const { data, total } = await pending({ limit: mostAtOnce, factory_order_id })
      if (total > 0) return { order: asked, items: data, total }
    }
    const [next] = orNext ? (await anyWaiting()).data : []
    return next ? findWork(next, false) : { order: null, items: [], total: 0 }
  }

  /**
   * Opens an order with a new list of verified garments. The scan that opens the first order passes on its own list,
   * since more scans may wait for it.
   */
  function open(item: OutboundItem | null, { orNext = false, list = newList() } = {}): Promise<void> {
    wanted.value = item
    mayMoveOn = orNext
    if (list !== verified.value) queue.forget()
    begin(list)
    work.clear()
    return (opening = work.load())
  }

  /** Reads the open order again, or the next one if nothing of it waits any more. */
  function refresh(): void {
    void open(order.value, { orNext: true })
    count()
  }

  function count(): void {
    void waiting.load()
    void goneToday.load()
  }

  /** Reads the order again, but keeps the list of verified garments. */
  function reload(): void {
    wanted.value = order.value
    void work.load()
    count()
  }

  async function verify(code: string, list: Verified): Promise<ScanOutcome | undefined> {
    if (list !== verified.value) return undefined
    const lookUp = () => pending({ limit: 1, qr_code: code })
    // Looking up changes nothing, so when no answer comes it is simply repeated.
    const { data } = await actOrFind(lookUp, lookUp)
    await opening
    const [item] = data
    if (list !== verified.value) return undefined
    if (item && !order.value) await open(item, { list })
    if (list !== verified.value) return undefined
    if (work.failure) return { type: 'error', text: work.failure }
    if (!item || !order.value) return notWaiting
    if (order.value.factory_order_id !== item.factory_order_id) {
      return { type: 'warning', text: '一次只能核验同一加工单的衣物，请先切换加工单', isRefused: true }
    }
    if (list.has(item.factory_order_item_id)) return { type: 'info', text: '该衣物已加入本次核验' }
    if (list.size >= mostAtOnce) return { type: 'warning', text: listIsFull, isRefused: true }
    list.set(item.factory_order_item_id, item)
    return { type: 'success', text: `刚刚核验：${item.item_code}`, message: `${item.item_code} 已加入本次核验` }
  }

  /** From the press on the button, through the question, until the answer. */
  const confirming = ref(false)
  const sending = ref(false)

  function scan(code: string): void {
    const list = verified.value
    if (canConfirm.value && !confirming.value) queue.add(code, () => verify(code, list))
  }

  function toggle(item: OutboundItem): void {
    const list = verified.value
    if (!canConfirm.value || confirming.value || list.delete(item.factory_order_item_id)) return
    if (list.size >= mostAtOnce) return void ElMessage.warning(listIsFull)
    list.set(item.factory_order_item_id, item)
    queue.dismiss(item.item_code)
  }

  /** Sends exactly the garments that the question was about, whatever the screen shows by then. */
  async function confirm(): Promise<void> {
    const list = verified.value
    if (!canConfirm.value || confirming.value || !list.size) return
    confirming.value = true
    try {
      if (!(await queue.allTaken())) return
      const leaving = order.value
      const { size } = list
      if (!leaving || list !== verified.value) return
      const { factory_order_no } = leaving
      const isSure = await confirmed({
        title: '确认出厂',
        text: `确认加工单 ${factory_order_no} 的 ${size} 件衣物出厂？确认后将生成回店交接单。`,
        yes: '确认出厂',
        danger: true,
      })
      if (!isSure) return
      const done = `${size} 件衣物已出厂，回店交接单已生成`
      const isDone = await carryOut({
        act: () => send(leaving, list),
        // Without its number, the message would seem to be about the order that is open by now.
        done: () => (list === verified.value ? done : `${factory_order_no}：${done}`),
        failure: '确认出厂失败，请检查衣物状态后重试',
        name: `确认出厂 ${factory_order_no}`,
        number: factory_order_no,
        busy: sending,
      })
      if (!isDone) return
      if (list === verified.value) refresh()
      else count()
    } finally {
      confirming.value = false
    }
  }

  /**
   * The back-end takes either all garments or none, and refuses those that have left already. So after a failure
   * whatever no longer waits is taken off the list, or every further try would be refused, too.
   */
  async function send({ factory_order_id }: OutboundItem, list: Verified): Promise<void> {
    const factory_id = auth.currentFactoryId
    const sent = [...list.values()]
    const codes = sent.map(({ qr_code }) => qr_code)
    const codesOf = async (mode: 'pending' | 'out') => {
      const items = await allRows(page => getFactoryOutboundItems({ mode, factory_id, factory_order_id, ...page }))
      return new Set(items.map(({ qr_code }) => qr_code))
    }
    await byTheBooks<unknown>(
      () => confirmFactoryOutbound(factory_order_id, codes),
      async () => {
        const stay = await codesOf('pending')
        const gone = sent.filter(({ qr_code }) => !stay.has(qr_code))
        if (!gone.length) return undefined
        const out = await codesOf('out')
        if (codes.every(code => out.has(code))) return true
        strike(gone, list)
        return undefined
      },
    )
    list.clear()
    // Those that were scanned once more meanwhile were said not to count.
    for (const { item_code } of sent) queue.dismiss(item_code)
  }

  function strike(gone: readonly OutboundItem[], list: Verified): void {
    for (const { factory_order_item_id, qr_code } of gone) {
      list.delete(factory_order_item_id)
      queue.add(qr_code, async () => notWaiting)
    }
    if (list === verified.value) reload()
  }

  const keyword = ref('')
  const choice = usePagedList(query => getFactoryOutboundItems({ mode: 'pending', ...query }), {
    limit: 20,
    failure: '待出厂加工单加载失败',
    keepRowsOnFailure: true,
    filters: () => ({ factory_id: auth.currentFactoryId, keyword: garmentCode(keyword.value) || undefined }),
  })

  onWorkplaceChange(factoryId => {
    waiting.clear()
    goneToday.clear()
    choice.clear()
    wanted.value = null
    work.clear()
    begin()
    queue.forget()
    if (factoryId > 0) refresh()
  })

  return reactive({
    canConfirm,
    waiting,
    goneToday,
    order,
    work,
    total: computed(() => work.data?.total ?? 0),
    verified,
    remaining: computed(() => Math.max(0, (work.data?.total ?? 0) - verified.value.size)),
    filter: ref<ItemFilter>('all'),
    search: ref(''),
    queue,
    confirming,
    keyword,
    choice,
    refresh,
    reload,
    scan,
    toggle,
    confirm,
    choose(item: OutboundItem): void {
      if (item.factory_order_id !== order.value?.factory_order_id) void open(item)
    },
  })
}

export type Dispatch = ReturnType<typeof useDispatch>
