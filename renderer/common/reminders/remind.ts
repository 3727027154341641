import { useNow } from '@vueuse/core'
import type { MessageHandler } from 'element-plus'
import { computed, shallowRef } from 'vue'
import { isRecent, keptList } from './keptList'
import { dayStamp } from '../values/time'

interface Reminder {
  text: string
  type: 'warning' | 'error'
  /** The subject. The next reminder about the same subject replaces this one, and `forget` ends it. */
  about: string
  site: number
  at: number
}

/**
 * The site of the user who signed in last. The next user at the same till may belong to another site, and sees only
 * what is said to that one.
 */
export const remindedSite = shallowRef(0)

/** What is said of the store that the till works for ends when that changes. */
export const aboutTill = '当前门店'

/** What is said at the next start, also after a crash or a power cut. */
const afterRestart = keptList<Reminder>('after-restart')

/** What is said now, the newest first. */
const shown = shallowRef(afterRestart.value.filter(isRecent))

const reminderOf = (text: string, type: Reminder['type'], about: string): Reminder => {
  return { text, type, about, site: remindedSite.value, at: Date.now() }
}

/** Shows what nobody may miss, until it is closed or settled, also after a restart. */
export function remind(text: string, type: Reminder['type'] = 'warning', about = text): MessageHandler {
  const reminder = reminderOf(text, type, about)
  keep(reminder)
  return show(reminder)
}

/** Like `remind`, for what isn't true any more after a restart, such as advice for a window that is open. */
export const remindUntilRestart: typeof remind = (text, type = 'warning', about = text) =>
  show(reminderOf(text, type, about))

/** Said only after a restart, and only if the program ended before the returned function was called. */
export function sayAfterRestart(text: string, about = text): () => void {
  const reminder = reminderOf(text, 'warning', about)
  keep(reminder)
  return () => dismiss([reminder])
}

function show(reminder: Reminder): MessageHandler {
  forget(reminder.about)
  shown.value = [reminder, ...shown.value]
  return { close: () => dismiss([reminder]) }
}

function keep(reminder: Reminder): void {
  const others = afterRestart.value.filter(({ about }) => about !== reminder.about)
  afterRestart.value = [reminder, ...others.filter(isRecent)]
}

export const isSaid = (about: string) => shown.value.some(reminder => reminder.about === about)

/** Ends the reminders about a subject, when it is settled or tried again. True if there were any. */
export function forget(about: string): boolean {
  const said = shown.value.filter(reminder => reminder.about === about)
  if (said.length) dismiss(said)
  return said.length > 0
}

function dismiss(said: readonly Reminder[]): void {
  for (const list of [shown, afterRestart]) list.value = list.value.filter(reminder => !said.includes(reminder))
}

/**
 * Finds the number of an order, a garment or a bag by the words around it. Reminders that differ only in this number
 * share a line, so whoever rewords them has to look here. A printer's name looks like a number, but is none.
 */
const number = /(?<=订单 |衣物 |标签打印失败：)#?[A-Z\d:-]+|^[A-Z\d:-]{3,}(?=：| 已)/

const now = useNow({ interval: 60_000 })
const today = computed(() => dayStamp(now.value.getTime() / 1000))

/** Adds the day to a reminder of an earlier day, which would be taken for today's. */
function textOf({ text, at }: Reminder): string {
  const day = dayStamp(at / 1000)
  return day < today.value ? `${text}（${day}）` : text
}

/**
 * Reminders that say the same of several orders, garments or bags become one line with all their numbers, the newest
 * first. With more than three numbers, `brief` shows only the newest, to leave room for the text.
 */
export const reminderLines = computed(() => {
  const kinds = new Map<string, Reminder[]>()
  for (const reminder of shown.value) {
    if (reminder.site && reminder.site !== remindedSite.value) continue
    const kind = reminder.type + textOf(reminder).replace(number, '')
    kinds.set(kind, [...(kinds.get(kind) ?? []), reminder])
  }
  return [...kinds.values()].map(said => {
    const [newest] = said as [Reminder]
    const [type, text] = [newest.type, textOf(newest)]
    const numbers = [...new Set(said.map(({ text }) => number.exec(text)?.[0]))]
    const naming = (names: string) => text.replace(number, names)
    return {
      newest: type + text,
      type,
      text: naming(numbers.join('、')),
      brief: naming(numbers.length > 3 ? `${numbers[0]} 等 ${numbers.length} 项` : numbers.join('、')),
      close: () => dismiss(said),
    }
  })
})
