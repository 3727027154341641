import { computed, ref, shallowRef, type Ref } from 'vue'
import type { Member } from '../api/members'
import { formatCents, moneyCents, sumCents } from '../common/values/money'
import type { PaymentEntry } from '../common/deeds/paymentRegistration'
import { amountAfterKey, balanceLegsCents, paymentsRefusal, type PaymentMethod, type PaymentMode } from './paymentEntry'

interface PaymentEntryOptions {
  dueCents: Ref<number>
  member: Ref<Member | null>
  /** Nothing may be entered: something is under way, waits for its retry, or is over. */
  locked: Ref<boolean>
  showWarning: (text: string) => void
}

/** The payments as the clerk enters them: one for the whole amount, one for a part, or several. */
export function usePaymentEntry({ dueCents, member, locked, showWarning }: PaymentEntryOptions) {
  const paymentMethod = ref<PaymentMethod>('BALANCE')
  const paymentMode = ref<PaymentMode>('full')
  const paymentAmountText = ref('0.00')
  /** The amount shown is a proposal, which the next key replaces. */
  const paymentInputFresh = ref(true)
  const paymentLegs = shallowRef<readonly PaymentEntry[]>([])

  const paymentAmountCents = computed(() => moneyCents(paymentAmountText.value))
  const paymentAllocatedCents = computed(() => sumCents(paymentLegs.value.map(({ amount }) => moneyCents(amount))))
  const combinationMode = computed(() => paymentMode.value === 'combination')
  const combinationFullyAllocated = computed(
    () =>
      combinationMode.value &&
      paymentLegs.value.length > 0 &&
      paymentAllocatedCents.value === dueCents.value &&
      paymentAmountCents.value === 0,
  )
  /** An overdrawn balance pays for nothing, but stands in no other payment's way. */
  const memberBalanceCents = computed(() => moneyCents(member.value?.balance))
  /** If the amount in the entry is paid from the balance. */
  const paymentBalanceRemainingCents = computed(
    () => memberBalanceCents.value - balanceLegsCents(paymentLegs.value) - paymentAmountCents.value,
  )

  const canChooseMethod = computed(() => !locked.value && dueCents.value > 0 && !combinationFullyAllocated.value)
  const canChangeMode = computed(() => !locked.value && dueCents.value > 0 && paymentLegs.value.length === 0)
  const canEnterAmount = computed(() => canChooseMethod.value && paymentMode.value !== 'full')

  function propose(cents: number): void {
    paymentAmountText.value = formatCents(Math.max(0, cents))
    paymentInputFresh.value = true
  }

  /** Back to one payment of the whole amount. */
  function startEntry(): void {
    paymentMode.value = 'full'
    paymentLegs.value = []
    propose(dueCents.value)
  }

  /** The amount due changed: what was entered against the former one doesn't count any more. */
  function enterAgain(): void {
    paymentLegs.value = []
    propose(paymentMode.value === 'full' ? dueCents.value : 0)
  }

  function selectPaymentMethod(method: PaymentMethod): void {
    if (!canChooseMethod.value) return
    if (method === 'BALANCE' && !member.value) return showWarning('余额收款需要先选择会员')
    paymentMethod.value = method
  }

  function setPaymentMode(mode: PaymentMode): void {
    if (mode === paymentMode.value || !canChangeMode.value) return
    paymentMode.value = mode
    propose(mode === 'partial' ? 0 : dueCents.value)
  }

  function appendPaymentKey(key: string): void {
    if (!canEnterAmount.value) return
    const longer = amountAfterKey(paymentInputFresh.value ? '' : paymentAmountText.value, key)
    paymentInputFresh.value = false
    if (longer !== null) paymentAmountText.value = longer
  }

  function backspacePaymentAmount(): void {
    if (!canEnterAmount.value) return
    paymentInputFresh.value = false
    paymentAmountText.value = paymentAmountText.value.slice(0, -1) || '0'
  }

  /** Answers with a function that restores the amount as it is now. */
  function rememberAmount(): () => void {
    const [text, isFresh] = [paymentAmountText.value, paymentInputFresh.value]
    return () => {
      paymentAmountText.value = text
      paymentInputFresh.value = isFresh
    }
  }

  const presentLeg = (): PaymentEntry => ({
    pay_type: paymentMethod.value,
    amount: formatCents(paymentAmountCents.value),
  })

  /** What a registration would send: the legs, and the amount still in the entry. */
  const enteredPayments = computed(() =>
    paymentAmountCents.value > 0 ? [...paymentLegs.value, presentLeg()] : paymentLegs.value,
  )
  const isBalanceShort = computed(() => balanceLegsCents(enteredPayments.value) > memberBalanceCents.value)

  function validatePayments(payments: readonly PaymentEntry[]): boolean {
    const refusal = paymentsRefusal(payments, dueCents.value, member.value ? memberBalanceCents.value : null)
    if (refusal) showWarning(refusal)
    return !refusal
  }

  function setLegs(legs: readonly PaymentEntry[]): void {
    paymentLegs.value = legs
    propose(dueCents.value - paymentAllocatedCents.value)
  }

  function addCombinationLeg(): void {
    if (!canEnterAmount.value) return
    const legs = [...paymentLegs.value, presentLeg()]
    if (validatePayments(legs)) setLegs(legs)
  }

  function removeCombinationLeg(index: number): void {
    if (!locked.value) setLegs(paymentLegs.value.filter((_, at) => at !== index))
  }

  return {
    paymentMethod,
    paymentMode,
    paymentAmountText,
    paymentLegs,
    paymentAmountCents,
    combinationMode,
    combinationFullyAllocated,
    paymentBalanceRemainingCents,
    canChooseMethod,
    canChangeMode,
    canEnterAmount,
    enteredPayments,
    isBalanceShort,
    startEntry,
    enterAgain,
    selectPaymentMethod,
    setPaymentMode,
    appendPaymentKey,
    backspacePaymentAmount,
    rememberAmount,
    validatePayments,
    addCombinationLeg,
    removeCombinationLeg,
  }
}
