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
  /** The whole of it, with the Enter that ends it. Of two Enters the second one ends nothing. */
  code: string
}

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'timeStamp' | 'repeat' | 'shiftKey' | 'ctrlKey' | 'altKey'>

/** Tells a scanner's keys from fingers, by their times alone. It must hear of every key. */
export function scanRecognition() {
  let typed = ''
  let before = 0
  let quick = 0
  let last = { code: '', timeStamp: -Infinity }
  /** A finger rests on its key. */
  let wasTapped = false
  let hesitated = false
  let endedAt = -Infinity
  const isCode = () => before >= shortestCode || quick === quickKeys

  /** Also a code of which too little has come to know it, if that is the first delay: hands hesitate at each key. */
  function isDelayed(pause: number): boolean {
    if (pause < scannerPause) return false
    const isPossible = pause < longestDelay && (isCode() || (wasTapped && !hesitated))
    hesitated = pause < longestDelay
    return isPossible
  }

  function count(key: Key): void {
    const passed = key.timeStamp - last.timeStamp
    const pause = isDelayed(passed) ? 0 : passed
    if (pause >= scannerPause || key.repeat || !isOfCode(key)) {
      typed = ''
      before = 0
      quick = 0
      return
    }
    before++
    // Once it was that quick, it is a scanner to the end of its code.
    if (quick < quickKeys) quick = pause < quickPause ? quick + 1 : 0
  }

  function press(key: Key): Press {
    count(key)
    wasTapped = false
    last = key
    const code = typed
    if (!isEnter(key)) {
      endedAt = -Infinity
      const char = charOf(key)
      if (code || char !== ' ') typed += char
      return { isFirst: !code, endsCode: false, code: '' }
    }
    const isSecond = !code && key.timeStamp - endedAt < longestDelay
    const endsCode = isCode() || isSecond
    endedAt = endsCode ? key.timeStamp : -Infinity
    last = { code: '', timeStamp: -Infinity }
    return { isFirst: !code, endsCode, code }
  }

  function release({ code, timeStamp }: Key): void {
    wasTapped = code === last.code && timeStamp - last.timeStamp < scannerPause
  }

  return { press, release }
}

const isEnter = ({ key, code }: Key) => key === 'Enter' || /Enter$/.test(code)

const isOfCode = (key: Key) =>
  !key.ctrlKey && (isEnter(key) || /^Shift/.test(key.code || key.key) || charOf(key) !== '')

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
