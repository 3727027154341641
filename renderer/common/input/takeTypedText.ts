/**
 * Dates and slots take what was typed when the cursor leaves them. Some presses leave it there, such as those on a
 * reminder, on another field's cross or on another date's calendar. They close the list or the calendar all the same,
 * and the typed text would be gone. So the cursor leaves the field for a moment. While the list or the calendar is
 * closed, no such text is there, and the calendar would open.
 */
export function takeTypedText(): void {
  addEventListener('mousedown', ({ target, defaultPrevented }) => {
    if (!defaultPrevented || !(target instanceof Element)) return
    const field = document.querySelector(':is(.el-date-editor, [data-keeps-word]):focus-within')
    if (!field || field.contains(target) || target.closest('.el-popper')) return
    const cursor = field.querySelector<HTMLElement>('[aria-expanded="true"]:focus')
    cursor?.blur()
    cursor?.focus()
  })
}
