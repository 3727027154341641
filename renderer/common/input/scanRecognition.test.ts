import { expect, test } from 'vitest'
import { type Press, scanRecognition } from './scanRecognition'

interface Stroke {
  key: string
  /** Since the key before. */
  pause: number
  /** How long the key stays down. */
  rest: number
}

const keyNames: Partial<Record<string, string>> = { '⏎': 'Enter', '^': 'Control', '⇧': 'Shift' }
const keysOf = (text: string) => [...text].map(char => keyNames[char] ?? char)
const scanner = (text: string, ...pauses: number[]): Stroke[] =>
  keysOf(text).map((key, at) => ({ key, pause: pauses[at % pauses.length]!, rest: 1 }))
const hand = (text: string, ...pauses: number[]): Stroke[] =>
  scanner(text, ...pauses).map(stroke => ({ ...stroke, rest: 80 }))
/** With the last key held down. */
const heldUp = (rest: number, strokes: Stroke[]): Stroke[] => [...strokes.slice(0, -1), { ...strokes.at(-1)!, rest }]
const heldAll = (rest: number, strokes: Stroke[]): Stroke[] => strokes.map(stroke => ({ ...stroke, rest }))
/** With a pause before the first key. */
const after = (pause: number, [first, ...others]: Stroke[]): Stroke[] => [{ ...first!, pause }, ...others]

test.each<{ typed: string; strokes: Stroke[]; code: string | null }>([
  { typed: 'a slot code at 5 ms a key', strokes: scanner('CS1-001⏎', 5), code: 'CS1-001' },
  { typed: 'a bar code at 50 ms a key, on a clock of 16 ms', strokes: scanner('690123⏎', 47, 47, 62), code: '690123' },
  { typed: 'a hanger of three digits, on that clock', strokes: scanner('471⏎', 16, 32, 16), code: '471' },
  { typed: 'a code of two parts', strokes: scanner('0169^10A⏎', 5), code: '016910A' },
  {
    typed: 'a code held up behind a capital',
    strokes: [...scanner('⇧L', 5), ...after(90, scanner('1⇧A⏎', 5))],
    code: 'L1A',
  },
  { typed: 'a second Enter', strokes: scanner('4711⏎⏎', 5), code: '' },
  { typed: 'two codes in one go', strokes: scanner('4711⏎⏎8154711⏎', 5), code: '8154711' },
  {
    typed: 'a code held up before its Enter',
    strokes: [...scanner('690123', 50), ...scanner('⏎', 240)],
    code: '690123',
  },
  {
    typed: 'a code held up in its midst',
    strokes: [...scanner('69', 50), ...after(240, scanner('0123⏎', 50))],
    code: '690123',
  },
  {
    typed: 'a code held up after its first key',
    strokes: [...scanner('4', 5), ...after(70, scanner('71⏎', 5))],
    code: '471',
  },
  {
    typed: 'a code held up with a key down',
    strokes: [...heldUp(150, scanner('L1', 5)), ...after(155, scanner('A⏎', 5))],
    code: 'L1A',
  },
  {
    typed: 'a code right after a figure',
    strokes: [...hand('20', 85), ...after(90, scanner('6901⏎', 5))],
    code: '6901',
  },
  {
    typed: 'a code right after a digit',
    strokes: [...hand('5', 85), ...after(160, scanner('6901⏎', 5))],
    code: '6901',
  },
  { typed: 'a figure right after a code', strokes: [...scanner('6901⏎⏎', 5), ...hand('12.5⏎', 120)], code: null },
  { typed: 'Ctrl + Enter right after a code', strokes: [...scanner('6901⏎⏎', 5), ...hand('^⏎', 90, 20)], code: null },
  { typed: 'a price by a quick hand', strokes: hand('12.80⏎', 90, 24, 40, 20, 24, 60), code: null },
  { typed: 'a word that a quick typist rolls off', strokes: hand('shirt⏎', 90, 35, 30, 40, 35, 110), code: null },
  { typed: 'an amount that three fingers roll off', strokes: heldAll(150, hand('128⏎', 60)), code: null },
  {
    typed: '1000 with a key for 000',
    strokes: [...hand('1', 300), ...after(350, scanner('000', 8)), ...hand('⏎', 180)],
    code: null,
  },
  {
    typed: '1000 with that key, quickly',
    strokes: [...hand('1', 300), ...after(130, scanner('000', 8)), ...hand('⏎', 180)],
    code: null,
  },
  { typed: 'a hanger 1000', strokes: scanner('1000⏎', 16), code: '1000' },
  { typed: 'a word in a burst', strokes: hand('wendy⏎', 60, 50, 65), code: null },
  { typed: 'a long number by practised fingers', strokes: hand('13812345678⏎', 85), code: null },
  { typed: 'a long number by fingers that tap', strokes: scanner('13812345678⏎', 85), code: null },
  { typed: 'a code, and Enter by hand', strokes: [...scanner('690123456789', 10), ...hand('⏎', 300)], code: null },
])('$typed: $code', ({ strokes, code }) => {
  const { press, release } = scanRecognition()
  let now = 1000
  const moments = strokes.flatMap(({ key, pause, rest }) => {
    const event = { key, code: key, repeat: false, shiftKey: false, ctrlKey: false, altKey: false }
    now += pause
    return [
      { isPress: true, event: { ...event, timeStamp: now } },
      { isPress: false, event: { ...event, timeStamp: now + rest } },
    ]
  })
  moments.sort((one, other) => one.event.timeStamp - other.event.timeStamp)
  let last: Press | undefined
  for (const { isPress, event } of moments) {
    if (isPress) last = press(event)
    else release(event)
  }
  expect(last?.endsCode ? last.code : null).toBe(code)
})

test('a key that is held down is no scanner', () => {
  const { press } = scanRecognition()
  const keys = [...'0'.repeat(20), 'Enter'].map((key, at) =>
    press({ key, code: key, timeStamp: at * 33, repeat: at > 0, shiftKey: false, ctrlKey: false, altKey: false }),
  )
  expect(keys.at(-1)!.endsCode).toBe(false)
})
