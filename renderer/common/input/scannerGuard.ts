import { ElMessage } from 'element-plus'
import { nextTick } from 'vue'
import { charOf, handedEnter, isHanded, recognise } from './scanRecognition'
import { isList, isLongText, isTextField, refusesCodes, takerOf, takesCodes, type TextField } from './scanTakers'

/**
 * A scanner types wherever the cursor is and ends with Enter, some with two of them. In the whole program that key
 * presses no button, answers no question and submits no form. The code goes to the field or screen that takes it. Number
 * fields and lists that it was typed into get back what they held, and the user is told of a code that nobody takes.
 */
export function guardAgainstScans(): void {
  /** What is being typed now. Only its end tells whether it is a code. */
  let typing: Typing = { isLate: false, restores: new Map() }

  function check(event: Event): void {
    // The text editor's frame repeats its keys as events that don't say which key it was.
    if (!(event instanceof KeyboardEvent) || isHanded(event)) return
    const { isFirst, endsCode, code } = recognise(event)
    const { target } = event
    if (endsCode) return void endCode(event, code)
    if (isFirst) typing = { isLate: isBusy(target), restores: new Map() }
    const { isLate, restores } = typing
    const isField = isTextField(target)
    if (isField && !restores.has(target)) restores.set(target, remember(target))
    // Like Enter, a space within a code would press a button.
    const isAstray = isLate || (event.key === ' ' && !isFirst && !isField)
    if (isAstray && charOf(event)) refuse(event)
  }

  async function endCode(event: KeyboardEvent, code: string): Promise<void> {
    const { target, isComposing } = event
    // The next code may begin before this one is delivered.
    const { isLate, restores } = typing
    const endsLine = code && isLongText(target) && !refusesCodes(target)
    if (!endsLine) refuse(event)
    // Of a scanner's two Enters the second one ends no code.
    if (!code) return
    if (isComposing) await endOfWord(target)
    restores.forEach(restore => restore())
    await deliver(code, takerOf(target), isLate)
  }
  addEventListener('keydown', check, { capture: true })
}

interface Typing {
  /** The typing began while its field was busy. The field gets nothing of it, not even the Enter. */
  isLate: boolean
  /** By field: a function that puts back what a number field or a list held before. */
  restores: Map<EventTarget, () => void>
}

const isBusy = (target: EventTarget | null) => target instanceof HTMLElement && target.ariaBusy === 'true'

async function deliver(code: string, taker: ReturnType<typeof takerOf>, isLate: boolean): Promise<void> {
  const tell = (message: string) => void ElMessage.warning({ message, grouping: true })
  if (!taker) tell('现在不接收扫码，刚才扫描的内容未录入')
  else if (typeof taker === 'function') taker(code)
  else if (isLate || isBusy(taker)) tell('上一件尚未处理完，请重新扫描')
  else await enter(taker, code)
}

/**
 * Writes the code and sends Enter before the next key comes: a scanner that has stored its codes sends them in one go.
 */
async function enter(field: HTMLInputElement, code: string): Promise<void> {
  field.focus()
  write(field, code)
  field.select()
  await nextTick()
  if (field.dispatchEvent(handedEnter())) field.form?.requestSubmit()
}

/** Stops the key. Only capturing listeners on the window itself, such as the checkout's, still get it. */
function refuse(event: KeyboardEvent): void {
  event.preventDefault()
  event.stopPropagation()
}

/** Waits until the input method has written what it has made of the code. */
async function endOfWord(target: EventTarget | null): Promise<void> {
  await new Promise(resolve => {
    target?.addEventListener('compositionend', resolve, { once: true })
    setTimeout(resolve, 500)
  })
  await nextTick()
}

function write(field: TextField, value: string): void {
  field.value = value
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

function remember(field: TextField): () => void {
  // Leaving a list closes it and clears what was searched for in it. A slot that was typed before the code is taken.
  if (isList(field)) return () => field.blur()
  if (takesCodes(field)) return () => {}
  return refusesCodes(field) ? rememberText(field) : () => {}
}

function rememberText(field: TextField): () => void {
  const { value, selectionStart, selectionEnd } = field
  return async () => {
    if (field.value === value && !field.validity.badInput) return
    write(field, value)
    // Waits for the field's component, which sets the cursor, too. Any later, the user could have typed on.
    await nextTick()
    if (field !== document.activeElement) return
    if (field.type === 'number') field.select()
    else field.setSelectionRange(selectionStart, selectionEnd)
  }
}
