import { useEventListener } from '@vueuse/core'

/** Between two keys a scanner leaves at most 50 ms, give or take a clock tick. */
const longestPause = 70
/** It lets go of a key at once. Fingers rest on it. */
const longestRest = 40
/** Radio and a busy computer hold up a code for so long, on its way. */
const longestDelay = 250
const shortestCode = 3

export interface Press {
  /** It may begin a code: nothing before it belongs to the same one. */
  isFirst: boolean
  /** The Enter or Tab of a scanner. */
  endsCode: boolean
  /** What that Enter ends, whole. Of two Enters the second one ends nothing. */
  code: string
}

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'timeStamp' | 'repeat' | 'shiftKey' | 'ctrlKey' | 'altKey'>

/**
 * Tells a scanner's keys from fingers, by their times alone. It must hear of every key. Fingers are slow at each one:
 * they rest on it, or pause before the next. A scanner's code is held up now and then.
 */
export function scanRecognition() {
  /** What was typed in one go so far, and how often that was slow. */
  let text = ''
  let delays = 0
  /** The last key went down then, or was let go of after a long rest. */
  let pauseBegan = -Infinity
  /** The last code ended then, and nothing was typed since. */
  let endedAt = -Infinity
  /** The keys that are down, but for those that have been counted as slow. */
  const pressedAt = new Map<string, number>()

  function press(key: Key): Press {
    const { code, timeStamp } = key
    const pause = timeStamp - pauseBegan
    // Quick fingers still rest on the key before.
    for (const held of pressedAt.keys()) countRest(held, timeStamp)
    if (pause >= longestPause) delays++
    const isNear = pause < longestDelay
    const goesOn = isNear && isOfCode(key) && delays <= 1 + text.length / 4
    // What follows so soon may still belong to a figure that was typed before it.
    if (!goesOn) [text, delays] = ['', isNear ? 1 : 0]
    pauseBegan = timeStamp
    if (!isModifier(key)) pressedAt.set(code, timeStamp)
    return isEnd(key) ? end(timeStamp) : add(charOf(key))
  }

  function add(char: string): Press {
    const isFirst = text === ''
    if (!isFirst || char !== ' ') text += char
    endedAt = -Infinity
    return { isFirst, endsCode: false, code: '' }
  }

  function end(now: number): Press {
    // Some number pads have a key that types 000.
    const code = delays > 0 && /^\d?0+$/.test(text) ? '' : text
    const isFirst = text === ''
    const endsCode = code.length >= shortestCode || (isFirst && now - endedAt < longestDelay)
    text = ''
    pauseBegan = -Infinity
    endedAt = endsCode ? now : -Infinity
    return { isFirst, endsCode, code }
  }

  function release({ code, timeStamp }: Key): void {
    if (countRest(code, timeStamp)) pauseBegan = timeStamp
    pressedAt.delete(code)
  }

  /** Whether fingers rest on the key, which counts once for each press. */
  function countRest(code: string, now: number): boolean {
    if (now - (pressedAt.get(code) ?? now) < longestRest) return false
    delays++
    return pressedAt.delete(code)
  }

  return { press, release }
}

/** Most scanners end a code with Enter, some with Tab. */
const isEnd = ({ key, code }: Key) => /^(Enter|Tab)$/.test(key) || /(Enter|Tab)$/.test(code)

/** Keys of their own for a capital, or for the sign between two parts of a code. */
const isModifier = ({ key, code }: Key) => /^(Shift|Control|CapsLock)/.test(code || key)

const isOfCode = (key: Key) => !key.repeat && (isEnd(key) || isModifier(key) || key.ctrlKey || charOf(key) !== '')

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

/** Ends a code that a field gets from the program, and not key by key. */
const handed: Press = { isFirst: false, endsCode: true, code: '' }
export const isHanded = (event: Event) => known.get(event) === handed

export function handedEnter(): KeyboardEvent {
  const event = new KeyboardEvent('keydown', { key: 'Enter', code: 'Enter', bubbles: true, cancelable: true })
  known.set(event, handed)
  return event
}
