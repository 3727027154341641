import { useEventListener } from '@vueuse/core'

/** A scanner leaves at most 50 ms between two keys, give or take a clock tick. Fingers do so for a few keys only. */
const scannerPause = 70
/** Radio and a busy computer hold up a code for so long, on its way. */
const longestDelay = 250
const shortestCode = 6
/** Most are faster than that, and hands aren't for three keys in a row: so short codes are known, too. */
const quickPause = 25
const quickKeys = 3

export interface Press {
  /** It may begin a code: nothing before it belongs to the same one. */
  isFirst: boolean
  /** The Enter of a scanner. */
  endsCode: boolean
  /** What that Enter ends, whole. Of two Enters the second one ends nothing. */
  code: string
}

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'timeStamp' | 'repeat' | 'shiftKey' | 'ctrlKey' | 'altKey'>

const nothing = { text: '', keys: 0, quick: 0 }
const noKey = { code: '', timeStamp: -Infinity }

/** Tells a scanner's keys from fingers, by their times alone. It must hear of every key. */
export function scanRecognition() {
  let typed = nothing
  let last = noKey
  /** Fingers rest on a key. */
  let wasTapped = false
  let hesitated = false
  let endedAt = -Infinity

  const isScan = () => typed.keys >= shortestCode || typed.quick === quickKeys

  /** Less what has held up a code: once, while nothing else tells it from fingers, which hesitate at each key. */
  function pauseBefore({ timeStamp }: Key): number {
    const pause = timeStamp - last.timeStamp
    if (pause < scannerPause) return pause
    const isHeldUp = pause < longestDelay && (isScan() || (wasTapped && !hesitated))
    hesitated = pause < longestDelay
    return isHeldUp ? 0 : pause
  }

  function goOn(pause: number): typeof typed {
    const { text, keys, quick } = typed
    // Once it was that quick, it is a scanner to the end of its code.
    if (quick === quickKeys) return { text, keys: keys + 1, quick }
    return { text, keys: keys + 1, quick: pause < quickPause ? quick + 1 : 0 }
  }

  function press(key: Key): Press {
    const pause = pauseBefore(key)
    typed = pause < scannerPause && !key.repeat && isOfCode(key) ? goOn(pause) : nothing
    const { text } = typed
    const isFirst = text === ''
    last = key
    wasTapped &&= isShift(key)
    if (!isEnter(key)) {
      const char = charOf(key)
      if (!isFirst || char !== ' ') typed = { ...typed, text: text + char }
      endedAt = -Infinity
      return { isFirst, endsCode: false, code: '' }
    }
    const endsCode = isScan() || (isFirst && key.timeStamp - endedAt < longestDelay)
    endedAt = endsCode ? key.timeStamp : -Infinity
    last = noKey
    return { isFirst, endsCode, code: text }
  }

  function release({ code, timeStamp }: Key): void {
    wasTapped ||= code === last.code && timeStamp - last.timeStamp < scannerPause
  }

  return { press, release }
}

const isEnter = ({ key, code }: Key) => key === 'Enter' || /Enter$/.test(code)

const isShift = ({ key, code }: Key) => /^Shift/.test(code || key)

const isOfCode = (key: Key) => !key.ctrlKey && (isEnter(key) || isShift(key) || charOf(key) !== '')

/** With Shift and without. */
const signs: Partial<Record<string, string>> = { Semicolon: ';:', Minus: '-_', Period: '.>', Slash: '/?', Equal: '=+' }

/** What the key types by itself. An input method hides its name, but not its place on the board. */
export function charOf({ key, code, shiftKey, ctrlKey, altKey }: Key): string {
  if (ctrlKey || altKey) return ''
  if (key !== 'Process') return key.length === 1 ? key : ''
  const char = /^(?:Key|Digit|Numpad)(.)$/.exec(code)?.[1] ?? signs[code]?.[shiftKey ? 1 : 0] ?? ''
  return shiftKey ? char : char.toLowerCase()
}

const { press, release } = scanRecognition()
const known = new WeakMap<Event, Press>()
useEventListener('keyup', release, { capture: true })

/** The whole program has one recognition: whoever asks about a key hears the same. */
export function recognise(event: KeyboardEvent): Press {
  const answer = known.get(event) ?? press(event)
  known.set(event, answer)
  return answer
}

const handed = new WeakSet<Event>()
export const isHanded = (event: Event) => handed.has(event)

/** Ends a code that a field gets from the program, and not key by key. */
export function handedEnter(): KeyboardEvent {
  const event = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
  handed.add(event)
  known.set(event, { isFirst: false, endsCode: true, code: '' })
  return event
}
