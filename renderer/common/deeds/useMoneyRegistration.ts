import { createEventHook } from '@vueuse/core'
import { ElMessage, type MessageHandler } from 'element-plus'
import { onScopeDispose, reactive, ref } from 'vue'
import { isRefusal } from '../../core/client'
import { errorText } from '../values/errorText'
import { forget, remind, remindUntilRestart, sayAfterRestart } from '../reminders/remind'
import { useIsLeft } from './useIsLeft'

interface Registration<Form, Answer> {
  /** As the dialog opens with it. It carries the number of this opening, which every submission sends. */
  form: Form
  send: (sent: Form) => Promise<Answer>
  /** Tells of the success, and shows what has changed. */
  done: (answer: Answer, sent: Form) => void
  /** Shown for a failure that says nothing itself. */
  failure: string
  /** Whose money it is, said where the window that shows it has gone. */
  whose: string
  /** What the money is for, where names are alike: the member, the card that is given back, the account. */
  id: number
  /** What may be so although no answer came: "充值可能已入账". */
  doubt: string
  /** What to do then, in the window. */
  advice?: string
}

/** What is on its way, by what the money is for. Each ends with whether it is booked, or may be. */
const underWay = new Map<string, Promise<boolean>>()

/** Tells whose money it was. Who has left and come back sees the books from before it. */
export const endedAfterLeaving = createEventHook<string>()

/**
 * Registers money that has changed hands outside of the system, from a `FormDialog` that lives for one opening and has
 * `register` as its `submit`. A failure leaves the form with its number, so pressing again books nothing twice.
 */
export function useMoneyRegistration<Form extends object, Answer>(registration: Registration<Form, Answer>) {
  const form = reactive(registration.form) as Form
  /** No answer came: what the screen shows may be old, and is read again when the dialog closes. */
  const mayBeBooked = ref(false)

  let reminder: MessageHandler | undefined
  /** Until it is called, a restart speaks of the doubt. */
  let settled = () => {}
  /** What was said with the last answer that was lost. */
  let lost = ''
  const isGone = useIsLeft()
  onScopeDispose(() => lost && sayDoubt())

  const about = registration.doubt + registration.id
  /** Sent from a window that was left before it had its answer. */
  const earlier = underWay.get(about)

  function sayDoubt(): void {
    const { whose, doubt, advice = '请直接在本窗口重试，不会重复登记' } = registration
    reminder?.close()
    if (!isGone()) return void (reminder = remindUntilRestart(`${lost}；${doubt}，${advice}`, 'error'))
    settled()
    // Another window has another number, and would book it again.
    reminder = remind(`${whose}：${lost}；${doubt}，请先核对记录，勿重复登记`, 'error')
  }

  function register(): Promise<boolean> {
    const attempt = send()
    const outcome = attempt.then(isBooked => isBooked || mayBeBooked.value)
    underWay.set(about, outcome)
    void outcome.finally(() => {
      if (underWay.get(about) === outcome) underWay.delete(about)
      if (isGone()) void endedAfterLeaving.trigger(registration.whose)
    })
    return attempt
  }

  async function send(): Promise<boolean> {
    // The same money under another number would be booked again.
    if (earlier && (await earlier)) {
      // It stays: perhaps the customer has paid twice.
      remind(`${registration.whose}：${registration.doubt}，本次未重复登记，请先核对记录`, 'warning', about)
      return (mayBeBooked.value = true)
    }
    reminder?.close()
    // The form can be edited while this is on its way.
    const sent = { ...form }
    settled = sayAfterRestart(`${registration.whose}：${registration.doubt}，请先核对记录，勿重复登记`)
    let answer: Answer
    try {
      answer = await registration.send(sent)
    } catch (error) {
      tell(error)
      return false
    }
    settled()
    // The window may have been closed in doubt while it was tried again.
    reminder?.close()
    mayBeBooked.value = false
    lost = ''
    // What wasn't booked from a window before is now.
    forget(about)
    registration.done(answer, sent)
    return true
  }

  function tell(error: unknown): void {
    const { failure, whose } = registration
    const text = errorText(error, failure)
    if (!isRefusal(error)) {
      mayBeBooked.value = true
      lost = text
      sayDoubt()
      return
    }
    // A refused retry says nothing of the try before it.
    if (!mayBeBooked.value) settled()
    // Whoever has left the window has the money, and thinks that it is booked.
    if (isGone()) remind(`${whose}：${[...new Set([failure, text])].join('，')}`, 'error', about)
    else ElMessage.error(text)
  }

  return { form, mayBeBooked, register }
}
