import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import {
  closeRecharge,
  createRecharge,
  getAccountLogs,
  getAccountOverview,
  payRecharge,
  type ServiceAccountRecharge,
} from '../../api/serviceAccount'
import { errorText } from '../../common/values/errorText'
import { useLoaded } from '../../common/useLoaded'
import { usePaymentCode } from '../../common/usePaymentCode'

const unknownFailure = '请求失败，请稍后重试'
export const failureText = (error: unknown) => errorText(error, unknownFailure)

/** The site's account with the platform, and its open recharge order; there is at most one. */
export function useServiceAccount() {
  const overview = useLoaded(getAccountOverview, unknownFailure)
  const latest = useLoaded(() => getAccountLogs(1, 5), unknownFailure)
  const busy = ref(false)
  /** The order that was created here. It is shown even if the account doesn't list it yet, until the next `load`. */
  const created = shallowRef<ServiceAccountRecharge | null>(null)
  /** Orders that were paid or closed. They are hidden at once, before the account has been read again. */
  const ended = shallowReactive(new Set<number>())

  const pending = computed(
    () => [overview.data?.pending_recharge, created.value].find(order => order && !ended.has(order.id)) ?? null,
  )

  const { codes, ask: askForCode } = usePaymentCode(async id => {
    const { code_url, qr_code } = await payRecharge(id)
    const code = code_url || qr_code
    if (!code) throw new Error('未取得支付码，请刷新状态或联系平台核对')
    return code
  })

  async function ask(id: number): Promise<void> {
    const failure = await askForCode(id)
    if (failure) ElMessage.error(failure)
  }

  async function load(): Promise<void> {
    const known = created.value
    void latest.load()
    await overview.load()
    if (!overview.failure && created.value === known) created.value = null
  }

  /** Creates a recharge order, and asks for its payment code at once. */
  async function recharge(amount: string): Promise<void> {
    if (busy.value) return
    busy.value = true
    try {
      created.value = await createRecharge(amount)
      void ask(created.value.id)
    } catch (error) {
      ElMessage.error(failureText(error))
      // The order may have been created. Then it replaces the form, before anybody tries again.
      await overview.load()
      return
    } finally {
      busy.value = false
    }
    void latest.load()
    await overview.load()
  }

  function end(id: number): void {
    ended.add(id)
    void load()
  }

  /**
   * Closes the order. The back-end first asks the payment channel whether it was paid, and may refuse; then the next
   * check of the order shows why.
   */
  async function close(id: number): Promise<void> {
    if (busy.value) return
    busy.value = true
    try {
      await closeRecharge(id)
      end(id)
    } catch (error) {
      ElMessage.error(failureText(error))
    } finally {
      busy.value = false
    }
  }

  void load()
  return reactive({
    overview,
    latest,
    busy,
    pending,
    codes,
    ask,
    load,
    recharge,
    end,
    close,
    loading: computed(() => overview.loading || latest.loading),
    canManage: computed(() => overview.data?.can_manage === true),
  })
}

export type ServiceAccount = ReturnType<typeof useServiceAccount>
