import { garmentCode } from './garmentCode'
import { isList, takesCodes } from './scanTakers'

const listOf = (field: Element) => document.getElementById(field.getAttribute('aria-controls') ?? '')

/** Slot 24 reads CS2-024. CS2-124, where a list finds 24 as well, is another one. */
function isOtherSlot({ innerText }: HTMLElement, typed: string): boolean {
  const [, slot] = /^CS\d+-(\d+)$/.exec(innerText.trim()) ?? []
  return slot !== undefined && /^\d+$/.test(typed) && Number(slot) !== Number(typed)
}

/**
 * Enter takes the first option that a list has found for what was typed, unless another one is marked. The list itself
 * would take none, or keep what was chosen before, though it doesn't offer that any more.
 */
export function takeFoundOption(): void {
  /** With the keys that go up and down the list, since something was typed. */
  let isMarked = false
  addEventListener(
    'keydown',
    event => {
      const { key, target, defaultPrevented } = event
      if (/(Up|Down|Home|End)$/.test(key)) isMarked = true
      if (key !== 'Enter' || defaultPrevented || !(target instanceof HTMLInputElement)) return
      if (!isList(target) || !target.value || target.ariaExpanded !== 'true') return
      const options = listOf(target)?.querySelectorAll<HTMLElement>('[role="option"]:not(.is-disabled)') ?? []
      const shown = [...options].filter(option => option.checkVisibility())
      // Of several that can be chosen, whatever is typed marks the last chosen one.
      const marked = isMarked ? '.is-hovering' : '.is-hovering:not(.is-multiple .is-selected)'
      // The slot chosen before is marked, too, where what was typed finds it.
      if (shown.some(option => option.matches(marked) && (isMarked || !isOtherSlot(option, target.value)))) return
      const found = shown.find(option => !isOtherSlot(option, target.value))
      // A garment's label is looked up elsewhere.
      if (!found && takesCodes(target) && garmentCode(target.value) !== target.value) return
      // Of several that can be chosen, a second press would take it back. In a tree the first one may be what it lies in.
      if (!found?.matches('.is-selected, .el-tree *')) found?.click()
      // The next one's name follows.
      target.select()
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
  // The list would stay where the chosen option stood in the whole of it, with the first one found out of sight.
  addEventListener('input', ({ target }) => {
    isMarked = false
    const list = target instanceof Element && isList(target) && listOf(target)?.parentElement
    if (!list) return
    list.scrollTo(0, 0)
    // A long list draws the first ones only when it hears of that, and Enter may come sooner.
    list.dispatchEvent(new Event('scroll'))
  })
}
