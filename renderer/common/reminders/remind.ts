import { useNow } from '@vueuse/core'
import type { MessageHandler } from 'element-plus'
import { computed, shallowRef } from 'vue'
import { isRecent, keptList } from './keptList'
import { dayStamp } from '../values/time'

interface Reminder {
  text: string
  type: 'warning' | 'error'
  /** What it speaks of: the next one about the same takes its place, and `forget` ends it. */
  about: string
  site: number
  at: number
}

/** Of whoever signed in last: the next one at the same till may be of another house, and sees only what is said to it. */
export const remindedSite = shallowRef(0)

/** What is said of the store that the till works for ends when that changes. */
export const aboutTill = '当前门店'

/** What the next start says, also after a crash or a power cut. */
const afterRestart = keptList<Reminder>('after-restart')

/** What is said now, the newest first. */
const shown = shallowRef(afterRestart.value.filter(isRecent))

const reminderOf = (text: string, type: Reminder['type'], about: string): Reminder => {
  return { text, type, about, site: remindedSite.value, at: Date.now() }
}

/** Says what nobody may miss, until it is closed or settled, also if the program is started again meanwhile. */
export function remind(text: string, type: Reminder['type'] = 'warning', about = text): MessageHandler {
  const reminder = reminderOf(text, type, about)
  keep(reminder)
  return show(reminder)
}

/** For what isn't true any more after a restart, such as advice for a window that is open. */
export const remindUntilRestart: typeof remind = (text, type = 'warning', about = text) =>
  show(reminderOf(text, type, about))

/** Is said only if the program ends before the function that this returns is called. */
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

/** For what is done anew, or settled. True when something was still said about it. */
export function forget(about: string): boolean {
  const said = shown.value.filter(reminder => reminder.about === about)
  if (said.length) dismiss(said)
  return said.length > 0
}

function dismiss(said: readonly Reminder[]): void {
  for (const list of [shown, afterRestart]) list.value = list.value.filter(reminder => !said.includes(reminder))
}

/** The number of an order, a garment or a bag. A printer's name looks the same, and is none. */
const number = /(?<=订单 |衣物 |标签打印失败：)#?[A-Z\d:-]+|^[A-Z\d:-]{3,}(?=：| 已)/

const now = useNow({ interval: 60_000 })
const today = computed(() => dayStamp(now.value.getTime() / 1000))

/** What is left from an earlier day names it: it would be taken for today's. */
function textOf({ text, at }: Reminder): string {
  const day = dayStamp(at / 1000)
  return day < today.value ? `${text}（${day}）` : text
}

/**
 * What is said alike of several orders, garments or bags is one line with all their numbers, the newest first. Of more
 * than three, `brief` shows only that one: there is no room for what is said of them otherwise.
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
