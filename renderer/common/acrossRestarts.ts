// A crash or a power cut takes along what was about to be said. It is kept on this computer, for the site that it is of.
import { effectScope, watch } from 'vue'
import { keptList } from './keptList'
import { isSaid, remind, remindedSite } from './remind'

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

/** What has to be said if the program ends now. It needn't any more once the answer is called. */
export function sayAfterRestart(text: string, about = text, type: Word['type'] = 'warning'): () => void {
  const word = { siteId: remindedSite.value, at: Date.now(), text, type, about }
  words.value = [...words.value.filter(earlier => earlier.about !== about), word]
  return () => void (words.value = words.value.filter(kept => kept !== word))
}

/** A reminder that is said again after a restart, unless it was closed or settled before. */
export const remindAcrossRestarts: typeof remind = (text, type, about = text) => {
  const reminder = remind(text, type, about)
  const settle = sayAfterRestart(text, about, type)
  effectScope(true).run(() => watch(() => isSaid(about), settle, { once: true }))
  return reminder
}

/** To whoever has signed in now. */
export function sayWhatWasLeft(siteId: number): void {
  remindedSite.value = siteId
  const own = left.filter(word => word.siteId === siteId)
  left = left.filter(word => word.siteId !== siteId)
  for (const { text, type, about } of own) remindAcrossRestarts(text, type, about)
}
