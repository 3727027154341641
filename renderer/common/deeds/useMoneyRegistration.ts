import { createEventHook } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { onScopeDispose, reactive, ref } from 'vue'
import { isRefusal } from '../../core/client'
import { errorText } from '../values/errorText'
import { forget, remind, remindUntilRestart, sayAfterRestart } from '../reminders/remind'
import { requestNumber } from './requestNumber'
import { useIsLeft } from './useIsLeft'

interface Registration<Form, Answer> {
  /** The form's first content. It includes a number made for this opening, which every try sends. */
  form: Form
  send: (sent: Form) => Promise<Answer>
  /**
   * Tells the user of the success, and shows what has changed. A message begins with `subject`. It is empty while the
   * window is open. After that it names whose money it is, since the next customer's window may be open.
   */
  done: (answer: Answer, sent: Form, subject: string) => void
  /** Shown for a failure that says nothing itself. */
  failure: string
  /** Whose money it is. Reminders name it when the window is closed. */
  whose: string
  /** The record that the money belongs to, since names may be alike: the member, the returned card, the account. */
  id: number
  /** What may have happened although no answer came: "充值可能已入账". */
  doubt: string
  /** What the user should do then, while the window is open. */
  advice?: string
}

/** Registrations without an answer yet, by purpose. Each resolves to whether the money is booked, or may be. */
const underWay = new Map<string, Promise<boolean>>()

/**
 * Called with `whose` when a registration ends after its window was closed. A screen that was read before has to be
 * read again.
 */
export const endedAfterLeaving = createEventHook<string>()

/**
 * Registers money that has changed hands outside of the system, from a `FormDialog` that lives for one opening and has
 * `register` as its `submit`. After a failure the form keeps its number, so pressing again books nothing twice.
 */
export function useMoneyRegistration<Form extends object, Answer>(registration: Registration<Form, Answer>) {
  const { whose, failure, doubt, advice = '请直接在本窗口重试，不会重复登记' } = registration
  const form = reactive(registration.form) as Form
  /** No answer came, so the screen may be out of date: it is read again when the dialog closes. */
  const mayBeBooked = ref(false)
  /** How the last answer was lost; empty while nothing of this window is in doubt. */
  let lost = ''
  const isLeft = useIsLeft()

  /** The same in every window that registers such money for the same member, card or account. */
  const purpose = doubt + registration.id
  /** A registration for the same purpose whose window was closed before the answer came. */
  const earlier = underWay.get(purpose)

  /** The subject of this window's reminder of a doubt. What other windows book doesn't end it. */
  const aboutDoubt = requestNumber()

  function remindOfDoubt(): void {
    // With the window closed, the user must not try again: a new window has a new number and would book it twice.
    if (isLeft()) remind(`${whose}：${lost}；${doubt}，请先核对记录，勿重复登记`, { type: 'error', about: aboutDoubt })
    else remindUntilRestart(`${lost}；${doubt}，${advice}`, { type: 'error', about: aboutDoubt })
  }
  onScopeDispose(() => lost && remindOfDoubt())

  /** Registers the money. True if the window can close. */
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
    // The earlier window may have booked this money. Sent from here under another number, it would be booked again.
    if (earlier && (await earlier)) {
      // A lasting reminder and not a message: perhaps the customer has really paid twice.
      remind(`${whose}：${doubt}，本次未重复登记，请先核对记录`, { about: purpose })
      return (mayBeBooked.value = true)
    }
    forget(aboutDoubt)
    const settled = sayAfterRestart(`${whose}：${doubt}，请先核对记录，勿重复登记`, { about: aboutDoubt })
    // The form can be edited while this is on its way.
    const sent = { ...form }
    let answer: Answer
    try {
      answer = await registration.send(sent)
    } catch (error) {
      const text = errorText(error, failure)
      if (isRefusal(error)) {
        // A refusal says nothing about an earlier try whose answer was lost: that one stays in doubt.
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
    // If the window was closed during this try, the doubt about an earlier one has left a reminder.
    forget(aboutDoubt)
    mayBeBooked.value = false
    lost = ''
    // Ends the reminder that an earlier window's money was refused: it is booked now.
    forget(purpose)
    registration.done(answer, sent, isLeft() ? `${whose}：` : '')
    return true
  }

  function tellRefusal(text: string): void {
    if (!isLeft()) ElMessage.error(text)
    // A clerk who has closed the window has the money, and believes that it is booked. After an earlier try without an
    // answer it may be: the reminder of that doubt stands already, and "失败" beside it would have the money booked twice.
    else if (!lost) remind(`${whose}：${[...new Set([failure, text])].join('，')}`, { type: 'error', about: purpose })
  }

  return { form, mayBeBooked, register }
}
