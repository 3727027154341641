// A crash or a power cut takes along what was about to be said. It is kept on this computer, for the site that it is of.
import type { MessageHandler } from 'element-plus'
import { effectScope, watch } from 'vue'
import { keptList } from './keptList'
import { isSaid, remind, remindedSite } from './remind'
import { dayStamp } from './time'

interface Word {
  siteId: number
  at: number
  text: string
  type: Parameters<typeof remind>[1]
  about: string
}

/** Whoever was away over a long holiday looks into the books. */
const longest = 7 * 24 * 3600 * 1000

const words = keptList<Word>('after-restart')
let left = words.value.filter(({ at }) => at > Date.now() - longest)
words.value = left

function keep(word: Word): () => void {
  words.value = [...words.value.filter(({ about }) => about !== word.about), word]
  return () => void (words.value = words.value.filter(kept => kept !== word))
}

const dayOf = (at: number) => dayStamp(at / 1000)

function say(word: Word): MessageHandler {
  const { text, type, about, at } = word
  const isOfToday = dayOf(at) === dayOf(Date.now())
  const reminder = remind(isOfToday ? text : `${text}（${dayOf(at)}）`, type, about)
  const settle = keep(word)
  effectScope(true).run(() => watch(() => isSaid(about), settle, { once: true }))
  return reminder
}

/** What has to be said if the program ends now. It needn't any more once the answer is called. */
export const sayAfterRestart = (text: string, about = text): (() => void) =>
  keep({ siteId: remindedSite.value, at: Date.now(), text, type: 'warning', about })

/** A reminder that is said again after a restart, unless it was closed or settled before. */
export const remindAcrossRestarts: typeof remind = (text, type = 'warning', about = text) =>
  say({ siteId: remindedSite.value, at: Date.now(), text, type, about })

/** To whoever has signed in now. */
export function sayWhatWasLeft(siteId: number): void {
  remindedSite.value = siteId
  const own = left.filter(word => word.siteId === siteId)
  left = left.filter(word => word.siteId !== siteId)
  own.forEach(say)
}
