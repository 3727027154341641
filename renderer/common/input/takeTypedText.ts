/**
 * A list or a date takes what was typed when the cursor leaves its field. Some presses close it, but leave the cursor
 * there, such as those on a reminder or on another date's clock. The text would be gone, so the cursor leaves as well.
 */
export function takeTypedText(): void {
  addEventListener('mousedown', ({ target, defaultPrevented }) => {
    const field = document.querySelector(':is(.el-select, .el-date-editor):focus-within')
    if (!field || !defaultPrevented || !(target instanceof Element)) return
    if (field.contains(target) || target.closest('.el-popper')) return
    field.querySelector<HTMLElement>('[aria-expanded="true"]:focus')?.blur()
  })
}
