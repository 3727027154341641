import { displaySlotCode } from '../../bridge/slot-codes'
import { meantBy } from '../common/input/meantBy'

type Slots = readonly { id: number; slot_code: string }[]

/**
 * What was typed into a list of slots, which forgets it when the clerk goes on with Tab or the mouse: the slot that it
 * means, or else the text itself, which then stays in sight. Nothing when nothing was typed.
 * For `blur.capture`: the list's own `blur` isn't told when its options are pressed, and comes without the text later.
 */
export function typedSlot({ target }: FocusEvent, slots?: Slots) {
  const text = target instanceof HTMLInputElement ? target.value.trim().toUpperCase() : ''
  // The next garment's label, scanned with the cursor still there, stands behind it, maybe as Chinese words.
  const typed = /[:：].*[:：]/.test(text) ? text.replace(/[^CS\d-].*/, '') : text
  return typed ? meantSlot(typed, slots) : undefined
}

/** Asked again when the list has come: it may have been typed sooner. */
export function meantSlot(slot: number | string, slots: Slots = []): number | string {
  if (typeof slot === 'number' || !slot) return slot
  const typed = displaySlotCode(slot)
  const codes = slots.map(({ slot_code }) => displaySlotCode(slot_code))
  const found = codes.filter(code => code.includes(typed))
  const [code = '', ...others] = meantBy(typed, found)
  return (others.length ? undefined : slots[codes.indexOf(code)]?.id) ?? slot
}
