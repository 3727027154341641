import { displaySlotCode } from '../../bridge/slot-codes'
import { meantBy } from '../common/input/meantBy'

/** What was typed into a list of slots, which forgets it when the clerk goes on with Tab or the mouse. */
export function typedSlot({ target }: FocusEvent, slots: readonly { id: number; slot_code: string }[] = []) {
  // The next garment's label, scanned with the cursor still there, stands behind it, maybe as Chinese words.
  const text = target instanceof HTMLInputElement ? target.value.trim() : ''
  const typed = text.replace(/[^CS\d-].*/i, '').toUpperCase()
  const codes = slots.map(({ slot_code }) => displaySlotCode(slot_code))
  const found = codes.filter(code => typed && code.includes(typed))
  const [code = '', ...others] = meantBy(typed, found)
  return others.length ? undefined : slots[codes.indexOf(code)]?.id
}
