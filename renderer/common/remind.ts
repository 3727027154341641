import type { MessageHandler } from 'element-plus'
import { computed, shallowRef } from 'vue'

interface Reminder {
  text: string
  type: 'warning' | 'error'
  about: string
  site: number
}

/** Whose they are: who signed in last. At the same till the next one may be of another house. */
export const remindedSite = shallowRef(0)

/** The newest first. */
const reminders = shallowRef<Reminder[]>([])

/**
 * What nobody may miss, because it may have had consequences, stays until it is closed. Said again about the same, it
 * takes the former one's place.
 */
export function remind(text: string, type: Reminder['type'] = 'warning', about = text): MessageHandler {
  forget(about)
  const reminder = { text, type, about, site: remindedSite.value }
  reminders.value = [reminder, ...reminders.value]
  return { close: () => dismiss([reminder]) }
}

/** What it was about is done anew, or settled. True when it still stood there. */
export function forget(about: string): boolean {
  const said = reminders.value.filter(reminder => reminder.about === about)
  if (said.length) dismiss(said)
  return said.length > 0
}

export const isSaid = (about: string) => reminders.value.some(reminder => reminder.about === about)

function dismiss(said: readonly Reminder[]): void {
  reminders.value = reminders.value.filter(reminder => !said.includes(reminder))
}

/** Of an order, a garment or a bag; a printer's name looks the same. */
const number = /(?<=订单 |衣物 )#?[A-Z\d:-]+|^[A-Z\d:-]{3,}(?=：| 已)/

/**
 * What is said of several orders, garments or bags is one line that names them all, the newest first. `brief` names that
 * one alone where they are many, or nobody would see what is said of them.
 */
export const reminderLines = computed(() => {
  const kinds = new Map<string, Reminder[]>()
  for (const reminder of reminders.value) {
    if (reminder.site && reminder.site !== remindedSite.value) continue
    const kind = reminder.type + reminder.text.replace(number, '')
    kinds.set(kind, [...(kinds.get(kind) ?? []), reminder])
  }
  return [...kinds.values()].map(said => {
    const [{ type, text }] = said as [Reminder]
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
