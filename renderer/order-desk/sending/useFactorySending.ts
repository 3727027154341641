import { ElMessage } from 'element-plus'
import { storeToRefs } from 'pinia'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { type FactoryOrder, getFactorySendOptions, getSourceFactoryOrders } from '../../api/factorySend'
import { confirmed } from '../../common/deeds/confirmThen'
import { errorText } from '../../common/values/errorText'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { forget, remind, sayAfterRestart } from '../../common/reminders/remind'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import type { OrderDesk } from '../desk/useOrderDesk'
import { bagMaker, sendBag } from './deeds'
import { settlementTotal } from './selection'
import { useNextBagStore } from './useNextBagStore'
import { useWaitingGarments } from './useWaitingGarments'

export type SendSection = 'waiting' | 'draft' | 'history'

const aboutMaking = '创建送厂加工单'
const aboutBag = (id: number) => `factory-bag-${id}`

const remindOfBag = ({ id, factory_order_no: number }: FactoryOrder, text: string, type?: 'error') =>
  void remind(`${number}：${text}`, { type, about: aboutBag(id), number })

/** A store's garments on their way to partner factories: gathered, handed over, looked up. */
export function useFactorySending(tabs: OrderDesk['tabs']) {
  const auth = useAuthStore()
  const { hasPermission, hasAllPermissions } = usePermissionStore()
  const section = ref<SendSection>('waiting')
  const options = useLoaded(getFactorySendOptions, '送厂功能加载失败，请点击刷新重试')
  const waiting = useWaitingGarments()
  const orders = usePagedList(
    page =>
      getSourceFactoryOrders({
        ...page,
        source_store_id: auth.currentStoreId,
        status: section.value === 'draft' ? 'DRAFT' : undefined,
      }),
    { limit: 20, failure: '送厂单加载失败', keepRowsOnFailure: true },
  )
  /** A bag whose sending got no answer may be shown as sent, which ends the doubt. */
  watch(
    () => orders.rows,
    rows => rows.forEach(({ id, status }) => status !== 'DRAFT' && forget(aboutBag(id))),
  )
  const viewed = shallowRef<FactoryOrder | null>(null)
  const bag = useNextBagStore()
  const { submitting, awaited } = storeToRefs(bag)
  const createBag = bagMaker()

  const isLeft = useIsLeft()
  /** Whether the screen still shows the store where a deed began. Only then does its end lead to the next view. */
  const isAt = (storeId: number) => !isLeft() && auth.currentStoreId === storeId

  const shown = () => (section.value === 'waiting' ? waiting.list : orders)
  // A bag may still be on its way from an earlier visit to this screen. Its garments leave the list when it is sent.
  if (submitting.value) watch(submitting, () => void shown().refresh(), { once: true })

  async function refresh(): Promise<void> {
    if (!auth.currentStoreId) return
    if (!options.data) await options.load()
    if (options.data) await shown().load()
  }

  function show(next: SendSection): Promise<void> {
    if (next !== section.value) orders.clear()
    section.value = next
    return shown().load(1)
  }

  function isSent(id: number, storeId: number): void {
    forget(aboutBag(id))
    ElMessage.success('送厂已确认，衣物状态已更新为“已送厂”')
    if (!isAt(storeId)) return
    if (viewed.value?.id === id) viewed.value = null
    void show('history')
  }

  /** The bag was handed over: creates its factory order, and sends it unless its price differs from the one shown. */
  async function confirmSelected(): Promise<void> {
    const garments = waiting.selected
    const [first] = garments
    const storeId = auth.currentStoreId
    if (!first || submitting.value) return
    if (!hasAllPermissions(['laundry_factory_order_add', 'laundry_factory_order_send'])) return
    let expected: string
    try {
      expected = settlementTotal(garments)
    } catch (error) {
      ElMessage.error(errorText(error, '结算价无效'))
      return
    }
    const text = `确认已将 ${garments.length} 件衣物交出送厂？合作工厂：${first.factory_name}；预计结算 ¥${expected}。`
    if (!(await confirmed({ title: '确认送厂', text, yes: '已交出，确认送厂' }))) return

    submitting.value = true
    forget(aboutMaking)
    const advice = '请先查看“待确认发厂”，确认没有生成加工单后再重试'
    const hasEnded = sayAfterRestart(`送厂没有完成。${advice}`, { about: aboutMaking })
    try {
      if (!isAt(storeId) || garments.some(({ store_id }) => store_id !== storeId)) {
        throw new Error('当前门店已切换，请重新选择衣物')
      }
      const order = await createBag(garments)
      bag.takeOut(garments)
      await sendAsShown(order, expected, storeId)
    } catch (error) {
      const message = errorText(error, '创建送厂加工单失败')
      remind(`${message}。${advice}`, { type: 'error', about: aboutMaking })
      if (isAt(storeId)) void waiting.list.refresh()
    } finally {
      hasEnded()
      submitting.value = false
    }
  }

  async function sendAsShown(order: FactoryOrder, expected: string, storeId: number) {
    const { id, settlement_amount } = order
    if (String(settlement_amount) !== expected) {
      remindOfBag(order, `结算价已变化：预览 ¥${expected}，实际锁价 ¥${settlement_amount}。请核对草稿后再确认发厂`)
      if (isAt(storeId)) void show('draft')
      return
    }
    try {
      await sendBag(id)
      isSent(id, storeId)
    } catch (error) {
      remindOfBag(order, `加工单已创建，但发厂确认失败：${errorText(error, '请在“待确认发厂”重试')}`, 'error')
      if (isAt(storeId)) void show('draft')
    }
  }

  async function confirmDraft(order: FactoryOrder): Promise<void> {
    const storeId = auth.currentStoreId
    if (submitting.value || !hasPermission('laundry_factory_order_send')) return
    const { factory_order_no, item_count, factory_name, settlement_amount } = order
    const text = `确认加工单 ${factory_order_no} 的 ${item_count} 件衣物已实际交出？合作工厂：${factory_name}；锁定结算 ¥${settlement_amount}。`
    if (!(await confirmed({ title: '确认发厂', text, yes: '已交出，确认发厂' }))) return
    submitting.value = true
    forget(aboutBag(order.id))
    try {
      await sendBag(order.id)
      // Creating this order may have got no answer. Its garments are still in the bag then.
      bag.takeOut(order.source_orders.flatMap(({ items }) => items))
      forget(aboutMaking)
      isSent(order.id, storeId)
    } catch (error) {
      remindOfBag(order, errorText(error, '发厂确认失败，请稍后重试'), 'error')
      // Asked for by its number, the first page would scroll back to its first row, and another bag's button would lie
      // under the pointer.
      if (isAt(storeId)) void orders.load(orders.page > 1 ? 1 : undefined)
    } finally {
      submitting.value = false
    }
  }

  onWorkplaceChange(() => {
    viewed.value = null
    waiting.clear()
    orders.clear()
    void refresh()
  })
  // Set when an order's detail has led here. The list isn't read yet, since the options come first.
  waiting.filters.keyword = tabs.sendFocusCode
  tabs.sendFocusCode = ''

  return reactive({
    section,
    options,
    partners: computed(() =>
      (options.data?.partners ?? []).filter(({ client_store_id }) => client_store_id === auth.currentStoreId),
    ),
    waiting,
    orders,
    viewed,
    view: (order: FactoryOrder) => void (viewed.value = order),
    closeView: () => void (viewed.value = null),
    submitting,
    awaited,
    mayCreate: computed(() => hasPermission('laundry_factory_order_add')),
    maySend: computed(() => hasPermission('laundry_factory_order_send')),
    mayScan: computed(() => hasPermission('laundry_order_garment_qr_resolve')),
    loading: computed(() => options.loading || shown().loading),
    refresh,
    show: (next: SendSection) => (next === section.value ? undefined : show(next)),
    confirmSelected,
    confirmDraft,
  })
}

export type FactorySending = ReturnType<typeof useFactorySending>
