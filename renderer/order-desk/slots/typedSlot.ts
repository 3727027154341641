import { displaySlotCode } from '../../../bridge/slot-codes'
import { meantBy } from '../../common/input/meantBy'

type Slots = readonly { id: number; slot_code: string }[]

/**
 * The slot that was typed into a select field, which forgets it when the clerk goes on with Tab or the mouse. If no
 * slot fits, it is the text itself, which then stays in sight. Undefined if nothing was typed.
 * For `blur.capture`: the field's own `blur` isn't emitted when an option is pressed, and comes later, without the
 * text.
 */
export function typedSlot({ target }: FocusEvent, slots?: Slots) {
  const text = target instanceof HTMLInputElement ? target.value.trim().toUpperCase() : ''
  // The next garment's label may have been scanned behind the code, and turned into Chinese by an input method.
  const typed = /[:：].*[:：]/.test(text) ? text.replace(/[^CS\d-].*/, '') : text
  return typed ? meantSlot(typed, slots) : undefined
}

/** The id of the slot that is meant, or the text if none fits. Asked again if the list loads after the typing. */
export function meantSlot(slot: number | string, slots: Slots = []): number | string {
  if (typeof slot === 'number' || !slot) return slot
  const typed = displaySlotCode(slot)
  const codes = slots.map(({ slot_code }) => displaySlotCode(slot_code))
  const found = codes.filter(code => code.includes(typed))
  const [code = '', ...others] = meantBy(typed, found)
  return (others.length ? undefined : slots[codes.indexOf(code)]?.id) ?? slot
}
