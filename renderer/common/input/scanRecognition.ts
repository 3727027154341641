import { useEventListener } from '@vueuse/core'

/** Between two keys a scanner leaves at most 50 ms, give or take a clock tick. */
const longestPause = 70
/** A scanner lets go of a key at once, while fingers rest on it. */
const longestRest = 40
/** A wireless scanner or a busy computer may hold up a code for so long. */
const longestDelay = 250
const shortestCode = 3

export interface Press {
  /** The key may begin a code: what was typed before doesn't belong to it. */
  isFirst: boolean
  /** The key is the Enter with which a scanner ends a code. */
  endsCode: boolean
  /** With `endsCode`, the whole code. Some scanners send two Enters: for the second one it is empty. */
  code: string
}

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'timeStamp' | 'repeat' | 'shiftKey' | 'ctrlKey' | 'altKey'>

/**
 * Tells a scanner from fingers by the timing of the keys alone, so it must be told of every key. Fingers are slow at
 * each one: they rest on it, or pause before the next. A scanner is slow only now and then, when its code is held up.
 */
export function scanRecognition() {
  /** What was typed in one go so far, and how many of its keys were slow. */
  let text = ''
  let delays = 0
  /** When the last key went down, or when it was let go of after a long rest. */
  let pauseBegan = -Infinity
  /** When the last code ended, if nothing was typed since. */
  let endedAt = -Infinity
  /** When each key that is down was pressed, without those that have already been counted as slow. */
  const pressedAt = new Map<string, number>()

  function press(key: Key): Press {
    const { code, timeStamp } = key
    const pause = timeStamp - pauseBegan
    // Quick fingers press the next key while they still rest on the one before.
    for (const held of pressedAt.keys()) countRest(held, timeStamp)
    if (pause >= longestPause) delays++
    const isNear = pause < longestDelay
    const goesOn = isNear && isOfCode(key) && delays <= 1 + text.length / 4
    // A key that follows soon may still belong to a number that was typed before it, so it counts as slow.
    if (!goesOn) [text, delays] = ['', isNear ? 1 : 0]
    pauseBegan = timeStamp
    if (!isModifier(key)) pressedAt.set(code, timeStamp)
    return isEnd(key) ? end(timeStamp) : add(charOf(key))
  }

  function add(char: string): Press {
    const isFirst = text === ''
    // A space at the beginning presses a button, and is no part of a code.
    if (!isFirst || char !== ' ') text += char
    endedAt = -Infinity
    return { isFirst, endsCode: false, code: '' }
  }

  function end(now: number): Press {
    // Some number pads have a key that types 000: that is no code.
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

const isEnd = ({ key, code }: Key) => key === 'Enter' || code.endsWith('Enter')

/**
 * Scanners press these for a capital, a ":", or the separator between two parts of a code. They type nothing
 * themselves.
 */
const isModifier = ({ key, code }: Key) => /^(Shift|Control|CapsLock)/.test(code || key)

const isOfCode = (key: Key) => !key.repeat && (isEnd(key) || isModifier(key) || key.ctrlKey || charOf(key) !== '')

/** What these keys type without Shift and with it. */
const signs: Partial<Record<string, string>> = { Semicolon: ';:', Minus: '-_', Period: '.>', Slash: '/?', Equal: '=+' }

/**
 * The character that the key types by itself. An input method hides `key`, but not `code`, the key's place on the
 * keyboard.
 */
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

/** Marks the Enter that the program itself sends after it has written a code into a field. */
const handed: Press = { isFirst: false, endsCode: true, code: '' }
export const isHanded = (event: Event) => known.get(event) === handed

export function handedEnter(): KeyboardEvent {
  const event = new KeyboardEvent('keydown', { key: 'Enter', code: 'Enter', bubbles: true, cancelable: true })
  known.set(event, handed)
  return event
}
