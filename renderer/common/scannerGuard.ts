/** A scanner leaves at most 50 ms between two keys, give or take a clock tick. Fingers do so for a few keys only. */
const scannerPause = 70
const shortestCode = 6
/** Most are faster than that, and hands aren't for three keys in a row: so short codes are known, too. */
const quickPause = 25
const quickKeys = 3

/** Fields that a text can be typed into. */
export const typable = 'input:not([type="checkbox"], [type="radio"], [readonly]), textarea'

/** A date would read a code as a day some thousand years from now, and nobody remembers a remembered password. */
const figures = '[inputmode], [type="number"], [type="tel"], .el-date-editor input, [autocomplete="current-password"]'

/** Tells a scanner's keys from fingers. It must hear of every key that goes down. */
export function scanRecognition() {
  let before = 0
  let quick = 0
  let lastAt = -Infinity
  return ({ timeStamp, repeat }: Pick<KeyboardEvent, 'timeStamp' | 'repeat'>) => {
    const pause = timeStamp - lastAt
    lastAt = timeStamp
    before = !repeat && pause < scannerPause ? before + 1 : 0
    if (!before) quick = 0
    // Once it was that quick, it is a scanner to the end of its code.
    else if (quick < quickKeys) quick = pause < quickPause ? quick + 1 : 0
    return { isFirst: before === 0, endsCode: before >= shortestCode || quick === quickKeys }
  }
}

/** With Shift and without. */
const signs: Partial<Record<string, string>> = { Semicolon: ';:', Minus: '-_', Period: '.>', Slash: '/?', Equal: '=+' }

/**
 * What the key types by itself. An input method hides its name, but not its place on the board; the text editor sends
 * keys without either.
 */
export function charOf({ key = '', code, shiftKey }: KeyboardEvent): string {
  if (key !== 'Process') return key.length === 1 ? key : ''
  const char = /^(?:Key|Digit|Numpad)(.)$/.exec(code)?.[1] ?? signs[code]?.[shiftKey ? 1 : 0] ?? ''
  return shiftKey ? char : char.toLowerCase()
}

/**
 * A scanner types wherever the cursor is and ends with Enter, some with two of them. In the whole program that Enter
 * presses no button, answers no question and submits no form, and a figure that the code went into becomes what it was.
 * Fields take a scan where they, or what they stand in, carry `data-takes-scans`, and when they have several lines.
 */
export function guardAgainstScans(): void {
  const recognise = scanRecognition()
  /** The fields that the code went into, and what makes each as it was. */
  const touched = new Map<HTMLElement, () => unknown>()
  const takeCodeBack = () => touched.forEach(restore => restore())
  let isTaken = false
  let typed = ''
  let began: EventTarget | null = null
  let isHidden = false

  function check(event: Event): void {
    // A text editor's frame repeats its keys as events that name none.
    if (!(event instanceof KeyboardEvent)) return
    const { isFirst, endsCode } = recognise(event)
    const { key, code, isComposing } = event
    const field = event.target instanceof HTMLElement && event.target.matches(typable) ? event.target : null
    if (isFirst) touched.clear()
    if (field && !touched.has(field)) touched.set(field, rememberFigure(field))
    // An input method hides the key's name, and ends its word with the first Enter.
    if (key !== 'Enter' && code !== 'Enter') {
      if (isFirst) typed = ''
      if (!typed) began = event.target
      typed += charOf(event)
      isHidden = key === 'Process' || (isHidden && !isFirst)
      isTaken = false
      // A blank within a code would press a button too.
      if (key === ' ' && !isFirst && !field) refuse(event)
      return
    }
    const scanned = typed
    typed = ''
    // A finger that rests on the key doesn't answer the question that it has just opened.
    if (event.repeat && !isLongText(event.target)) return refuse(event)
    if (!endsCode) return
    const wasHidden = isHidden
    isHidden = false
    const afterWord = (act: () => unknown) =>
      isComposing ? field?.addEventListener('compositionend', act, { once: true }) : act()
    if (!isTaken && field?.closest('textarea, [data-takes-scans]')) {
      touched.delete(field)
      takeCodeBack()
      const isLine = field instanceof HTMLInputElement
      isTaken = isLine || !isComposing
      if (!isLine) return
      // The next code takes the place of this one, where it stays.
      if (!wasHidden && !isSpoilt(scanned, field, began)) return field.select()
      // An input method has made words of this one, and keeps its Enter; or it doesn't stand there alone and whole.
      refuse(event)
      afterWord(async () => {
        await sleep()
        write(field, scanned)
        await sleep()
        isTaken = false
        pressEnter(field)
      })
      return
    }
    refuse(event)
    afterWord(takeCodeBack)
  }
  addEventListener('keydown', check, { capture: true })
}

/**
 * The field has but the end of the code, or has it beside an older text, into which somebody has clicked. One that is
 * busy wants none of it.
 */
function isSpoilt(scanned: string, field: HTMLInputElement, began: EventTarget | null): boolean {
  const { value, ariaBusy } = field
  if (ariaBusy === 'true' || !scanned || value === scanned) return false
  return value === '' ? began !== field : scanned.endsWith(value) || value.includes(scanned)
}

const isLongText = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.matches('textarea') || target.isContentEditable)

/** Others that listen at the window itself, as the checkout does, still hear of it. */
function refuse(event: KeyboardEvent): void {
  event.preventDefault()
  event.stopPropagation()
}

/** Until the page has taken in what was written. */
const sleep = () => new Promise(resolve => setTimeout(resolve))

function write(field: HTMLInputElement, value: string): void {
  field.value = value
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

function pressEnter(field: HTMLInputElement): void {
  const key = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
  if (field.dispatchEvent(key)) field.form?.requestSubmit()
}

function rememberFigure(field: HTMLElement): () => unknown {
  if (!(field instanceof HTMLInputElement) || !field.matches(figures)) return () => {}
  const { value, selectionStart, selectionEnd } = field
  return async () => {
    if (field.value === value && !field.validity.badInput) return
    write(field, value)
    // The field's component sets the cursor, too.
    await sleep()
    if (field.type === 'number') field.select()
    else field.setSelectionRange(selectionStart, selectionEnd)
  }
}
