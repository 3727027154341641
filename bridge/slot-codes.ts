// A conveyor slot is shown with three digits and sent to the back-end with six: CS12-088, CS12-000088.

/** How people read a slot code. Whatever is no slot code stays as it is. */
export const displaySlotCode = (code: string | null | undefined) => withSlotDigits(code, /^(CS\d+-)(\d+)$/, 3)

/** How the back-end stores a slot code. One or two digits may be an unfinished search, so they stay as they are. */
export const storedSlotCode = (code: string | null | undefined) => withSlotDigits(code, /^(CS\d+-)(\d{3,})$/, 6)

function withSlotDigits(code: string | null | undefined, pattern: RegExp, digits: number): string {
  const [, line, slot] = pattern.exec(code ?? '') ?? []
  return line && slot ? line + slot.replace(/^0+/, '').padStart(digits, '0') : (code ?? '')
}
