import { useTimeoutPoll } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import {
  closeKnowledgeOrder,
  getKnowledgeOrder,
  getKnowledgePaymentOptions,
  payKnowledgeOrder,
  type KnowledgeOrder,
  type KnowledgePaymentOption,
} from '../../api/knowledge'
import { confirmed } from '../../common/deeds/confirmThen'
import { errorText } from '../../common/values/errorText'
import { usePaymentCode } from '../../common/usePaymentCode'
import { unknownFailure } from '../materialCard'
import { clearStoredCode, paymentCode, readStoredCode, storeCode } from './storedCodes'

const longestWatch = 16 * 60_000
const failuresInARow = 3

interface Ends {
  paid: (order: KnowledgeOrder) => void
  /** Called when the order was closed or refunded. */
  lapsed: () => void
  /**
   * Asks for a new purchase, unless the dialog has been closed (`until`): the question would appear over something
   * else.
   */
  buyAgain: (until: AbortSignal) => Promise<void>
}

/** The payment of one order while its dialog is open: shows the code, and checks whether the order is paid. */
export function usePayment(first: KnowledgeOrder, { paid, lapsed, buyAgain }: Ends) {
  const order = shallowRef(first)
  const options = shallowRef<KnowledgePaymentOption[] | null>(null)
  const method = ref('')
  const error = ref('')
  const hint = ref('')
  const busy = ref(false)
  /** Whether the payment methods are still being read; there is no code before that. */
  const starting = ref(false)
  const hasLapsed = ref(false)
  const shown = new AbortController()
  const leave = () => shown.abort()
  onScopeDispose(leave)
  const failed = (reason: unknown) => (error.value = errorText(reason, unknownFailure))

  const { codes, ask } = usePaymentCode(async id => {
    const stored = readStoredCode(order.value)
    if (stored && options.value?.some(({ key }) => key === stored.paymentType)) {
      method.value = stored.paymentType
      hint.value = '已恢复该待支付订单的收款二维码，每 3 秒自动核对付款状态。'
      return stored.code
    }
    const code = paymentCode(await payKnowledgeOrder(id, method.value))
    if (!code) throw new Error('支付已发起但未取得二维码，请刷新状态；如仍未支付，可核对后重新支付')
    storeCode(order.value, method.value, code)
    if (!hasLapsed.value) hint.value = '每 3 秒自动核对一次付款状态，支付成功后会继续下载。'
    return code
  }, 230)
  const code = computed(() => (hasLapsed.value ? undefined : codes.get(first.id)))

  /** Shows the code. If the order ends meanwhile, the dialog says so already, and nothing may replace that. */
  async function start(): Promise<void> {
    starting.value = true
    error.value = ''
    hint.value = '正在使用平台默认在线支付方式生成收款二维码。'
    try {
      options.value = (await getKnowledgePaymentOptions()) ?? []
    } catch (reason) {
      if (hasLapsed.value) return
      hint.value = ''
      return void failed(reason)
    } finally {
      starting.value = false
    }
    if (hasLapsed.value) return
    method.value = options.value[0]?.key ?? ''
    if (!method.value) {
      hint.value = ''
      error.value = '平台暂未配置可用在线支付方式，请联系平台管理员。'
      return
    }
    const failure = await ask(first.id)
    if (hasLapsed.value) return
    error.value = failure
    if (failure) hint.value = '如二维码已丢失，请先核对订单状态，再使用“核对并重新支付”。'
    watchAgain()
  }

  let watchedSince = 0
  let failures = 0
  const watching = useTimeoutPoll(look, 3000, { immediate: false, immediateCallback: false })

  function watchAgain(): void {
    watchedSince = Date.now()
    failures = 0
    if (!shown.signal.aborted) watching.resume()
  }

  async function look(): Promise<void> {
    if (Date.now() - watchedSince > longestWatch) {
      hint.value = '自动核对已暂停，请点击“刷新状态”继续核对付款结果。'
      return watching.pause()
    }
    if (document.hidden) return
    try {
      tell(await getKnowledgeOrder(first.id))
      failures = 0
    } catch (reason) {
      if (++failures < failuresInARow) return
      error.value = `自动核对失败：${errorText(reason, unknownFailure)}`
      hint.value = '请手动刷新，付款结果以服务端为准。'
      watching.pause()
    }
  }

  /**
   * Shows an order's state, and returns true if there is nothing left to watch. If the dialog has been closed, the page
   * shows how the order ended.
   */
  function tell(seen: KnowledgeOrder): boolean {
    if (shown.signal.aborted) return true
    order.value = seen
    if (seen.order_status === 'PENDING') return false
    watching.pause()
    if (seen.order_status === 'PAID') {
      paid(seen)
      return true
    }
    clearStoredCode(seen)
    hasLapsed.value = true
    error.value = seen.order_status === 'CLOSED' ? '订单已关闭，请重新购买。' : '订单已退款，请重新购买。'
    hint.value = '点击“核对并重新支付”可按当前价格创建新订单。'
    lapsed()
    return true
  }

  async function refresh(): Promise<void> {
    if (busy.value) return
    busy.value = true
    error.value = ''
    try {
      if (!tell(await getKnowledgeOrder(first.id))) {
        hint.value = '订单仍待支付，付款结果以服务端确认为准。'
        watchAgain()
      }
    } catch (reason) {
      failed(reason)
    } finally {
      busy.value = false
    }
  }

  /** Checks the old order and closes it before a new one is made. */
  async function restart(): Promise<void> {
    if (busy.value) return
    const isSure = await confirmed({
      title: '重新支付确认',
      text: '系统会先核对当前订单；未付款时关闭旧订单，再按当前价格创建新订单。是否继续？',
      yes: '继续核对',
      no: '取消',
      until: shown.signal,
    })
    if (!isSure) return
    busy.value = true
    error.value = ''
    try {
      const before = await getKnowledgeOrder(first.id)
      if (before.order_status === 'PAID') return void tell(before)
      if (before.order_status === 'PENDING') await closeKnowledgeOrder(first.id)
      const after = await getKnowledgeOrder(first.id)
      if (after.order_status === 'PAID') return void tell(after)
      if (after.order_status === 'PENDING') throw new Error('支付系统尚未确认旧订单关闭，请稍后刷新状态')
      clearStoredCode(after)
      if (!shown.signal.aborted) await buyAgain(shown.signal)
    } catch (reason) {
      if (!shown.signal.aborted) ElMessage.error(failed(reason))
    } finally {
      busy.value = false
    }
  }

  void start()
  watchAgain()
  return reactive({
    order,
    options,
    method,
    error,
    hint,
    busy,
    starting,
    code,
    hasLapsed,
    start,
    refresh,
    restart,
    leave,
  })
}
