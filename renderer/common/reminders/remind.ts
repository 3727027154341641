import { useNow } from '@vueuse/core'
import type { MessageHandler } from 'element-plus'
import { computed, shallowRef } from 'vue'
import { keptList } from './keptList'
import { dayStamp } from '../values/time'

interface Reminder {
  text: string
  type: 'warning' | 'error'
  /** The subject. The next reminder about the same subject replaces this one, and `forget` ends it. */
  about: string
  /** Of the order, garment or bag, as the text has it: what is said alike of several is one line with all numbers. */
  number?: string
  site: number
  at: number
}

/** Without these, a reminder is a warning, and about its own text. */
export type ReminderDetails = Partial<Pick<Reminder, 'type' | 'about' | 'number'>>

/**
 * The site of the user who signed in last. The next user at the same till may belong to another site, and sees only
 * what is said to that one.
 */
export const remindedSite = shallowRef(0)

/** The subject of reminders about the store that the till works for. They end when the store changes. */
export const aboutTill = '当前门店'

/** What is said at the next start, also after a crash or a power cut. */
const afterRestart = keptList<Reminder>('after-restart')

/** Less than a week old. After a longer absence, such as a long holiday, people look into the books instead. */
const isRecent = ({ at }: Reminder) => at > Date.now() - 7 * 24 * 3600 * 1000

/** What is said now, the newest first. */
const shown = shallowRef(afterRestart.value.filter(isRecent))

const reminderOf = (text: string, { type = 'warning', about = text, number }: ReminderDetails): Reminder => {
  return { text, type, about, number, site: remindedSite.value, at: Date.now() }
}

/** Shows what nobody may miss, until it is closed or settled, also after a restart. */
export function remind(text: string, details: ReminderDetails = {}): MessageHandler {
  const reminder = reminderOf(text, details)
  keep(reminder)
  return show(reminder)
}

/** Like `remind`, for what isn't true any more after a restart, such as advice for a window that is open. */
export const remindUntilRestart: typeof remind = (text, details = {}) => show(reminderOf(text, details))

/** Said only after a restart, and only if the program ended before the returned function was called. */
export function sayAfterRestart(text: string, details: ReminderDetails = {}): () => void {
  const reminder = reminderOf(text, details)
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

/** Ends the reminders about a subject, when it is settled or tried again. Answers with their type, if there were any. */
export function forget(about: string): Reminder['type'] | undefined {
  const said = shown.value.filter(reminder => reminder.about === about)
  if (said.length) dismiss(said)
  return said[0]?.type
}

function dismiss(said: readonly Reminder[]): void {
  for (const list of [shown, afterRestart]) list.value = list.value.filter(reminder => !said.includes(reminder))
}

const now = useNow({ interval: 60_000 })
const today = computed(() => dayStamp(now.value.getTime() / 1000))

/** Writes `numbers` for the reminder's own one, and adds the day if it is an earlier one: it would pass for today's. */
function textOf({ text, number, at }: Reminder, numbers = number ?? ''): string {
  const day = dayStamp(at / 1000)
  const said = number ? text.replace(number, () => numbers) : text
  return day < today.value ? `${said}（${day}）` : said
}

/**
 * Reminders that say the same of several orders, garments or bags become one line with all their numbers, the newest
 * first. With more than three numbers, `brief` shows only the newest, to leave room for the text.
 */
export const reminderLines = computed(() => {
  const kinds = new Map<string, Reminder[]>()
  for (const reminder of shown.value) {
    if (reminder.site && reminder.site !== remindedSite.value) continue
    const kind = reminder.type + textOf(reminder, '')
    kinds.set(kind, [...(kinds.get(kind) ?? []), reminder])
  }
  return [...kinds.values()].map(said => {
    const [newest] = said as [Reminder]
    const { type } = newest
    const numbers = [...new Set(said.map(({ number }) => number))]
    return {
      /** Changes with each new reminder: the line then appears anew and draws the eye. */
      key: type + textOf(newest),
      type,
      text: textOf(newest, numbers.join('、')),
      brief: textOf(newest, numbers.length > 3 ? `${numbers[0]} 等 ${numbers.length} 项` : numbers.join('、')),
      close: () => dismiss(said),
    }
  })
})
