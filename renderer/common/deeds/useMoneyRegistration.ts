import { createEventHook } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { onScopeDispose, reactive, ref } from 'vue'
import { isRefusal } from '../../core/client'
import { errorText } from '../values/errorText'
import { forget, remind, remindUntilRestart, sayAfterRestart } from '../reminders/remind'
import { requestNumber } from './requestNumber'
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

/** What is on its way, by its purpose. Each ends with whether the money is booked, or may be. */
const underWay = new Map<string, Promise<boolean>>()

/** Tells whose money it was. Who has left and come back sees the books from before it. */
export const endedAfterLeaving = createEventHook<string>()

/**
 * Registers money that has changed hands outside of the system, from a `FormDialog` that lives for one opening and has
 * `register` as its `submit`. A failure leaves the form with its number, so pressing again books nothing twice.
 */
export function useMoneyRegistration<Form extends object, Answer>(registration: Registration<Form, Answer>) {
  const { whose, failure, doubt, advice = '请直接在本窗口重试，不会重复登记' } = registration
  const form = reactive(registration.form) as Form
  /** Then what the screen shows may be old, and is read again when the dialog closes. */
  const mayBeBooked = ref(false)
  /** How the last answer was lost; empty while this window has nothing in doubt. */
  let lost = ''
  const isLeft = useIsLeft()

  /** The same in each window that registers such money for the same member, card or account. */
  const purpose = doubt + registration.id
  /** Sent from a window that was left before it had its answer. */
  const earlier = underWay.get(purpose)

  /** Under this the doubt is spoken of. It is this window's own: what another one books doesn't end it. */
  const aboutDoubt = requestNumber()

  function remindOfDoubt(): void {
    // Another window has another number, and would book it again.
    if (isLeft()) remind(`${whose}：${lost}；${doubt}，请先核对记录，勿重复登记`, 'error', aboutDoubt)
    else remindUntilRestart(`${lost}；${doubt}，${advice}`, 'error', aboutDoubt)
  }
  onScopeDispose(() => lost && remindOfDoubt())

  /** True when there is nothing left to do in the window. */
  async function register(): Promise<boolean> {
    const attempt = send()
    const outcome = attempt.then(isBooked => isBooked || mayBeBooked.value)
    underWay.set(purpose, outcome)
    try {
      return await attempt
    } finally {
      if (underWay.get(purpose) === outcome) underWay.delete(purpose)
      if (isLeft()) void endedAfterLeaving.trigger(whose)
    }
  }

  async function send(): Promise<boolean> {
    // The same money under another number would be booked again.
    if (earlier && (await earlier)) {
      // It stays: perhaps the customer has paid twice.
      remind(`${whose}：${doubt}，本次未重复登记，请先核对记录`, 'warning', purpose)
      return (mayBeBooked.value = true)
    }
    forget(aboutDoubt)
    const settled = sayAfterRestart(`${whose}：${doubt}，请先核对记录，勿重复登记`, aboutDoubt)
    // The form can be edited while this is on its way.
    const sent = { ...form }
    let answer: Answer
    try {
      answer = await registration.send(sent)
    } catch (error) {
      const text = errorText(error, failure)
      if (isRefusal(error)) {
        // It says nothing of an earlier try whose answer was lost.
        if (!lost) settled()
        tellRefusal(text)
      } else {
        mayBeBooked.value = true
        lost = text
        remindOfDoubt()
      }
      return false
    }
    settled()
    // The window may have been closed in doubt while it was tried again.
    forget(aboutDoubt)
    mayBeBooked.value = false
    lost = ''
    // What wasn't booked from a window before is now.
    forget(purpose)
    registration.done(answer, sent)
    return true
  }

  function tellRefusal(text: string): void {
    // Whoever has left the window has the money, and thinks that it is booked.
    if (isLeft()) remind(`${whose}：${[...new Set([failure, text])].join('，')}`, 'error', purpose)
    else ElMessage.error(text)
  }

  return { form, mayBeBooked, register }
}
