import { meantBy } from './meantBy'
import { isHanded } from './scanRecognition'
import { isList } from './scanTakers'

const listOf = (field: Element) => document.getElementById(field.getAttribute('aria-controls') ?? '')

/**
 * Whether Ctrl + Enter belongs to an open list, which then takes its marked option. Without a marked one the key is for
 * the form: the list would do nothing with it.
 */
export const isForList = ({ target }: Event) =>
  target instanceof HTMLInputElement &&
  target.ariaExpanded === 'true' &&
  listOf(target)?.querySelector('.is-hovering') != null

/**
 * Enter takes the first option that a list has found for what was typed, unless another one is marked. The list itself
 * would take none, or keep what was chosen before, though it doesn't offer that any more.
 */
export function takeFoundOption(): void {
  /** An option was marked with the arrow keys since something was typed. */
  let isMarked = false
  addEventListener(
    'keydown',
    event => {
      const { key, target, defaultPrevented } = event
      if (/(Up|Down|Home|End)$/.test(key)) isMarked = true
      if (defaultPrevented || !(target instanceof HTMLInputElement) || !isList(target)) return
      // Held down, Backspace deletes the typed word, but nothing that was chosen before.
      if (key === 'Backspace' && event.repeat && !target.value) event.stopImmediatePropagation()
      if (key !== 'Enter' || !target.value || target.ariaExpanded !== 'true') return
      if (!takeMeant(target, isMarked)) return
      // Selected, the name is replaced when the next one is typed. A scanned code isn't: if no option has it, the
      // quantity that is typed next would find another one.
      target.setSelectionRange(isHanded(event) ? target.value.length : 0, target.value.length)
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
  // The list would stay scrolled to where the chosen option stood before the search, with the first match out of sight.
  addEventListener('input', ({ target }) => {
    isMarked = false
    const list = target instanceof Element && isList(target) && listOf(target)?.parentElement
    if (!list) return
    list.scrollTo(0, 0)
    // A long list draws its first options only after a scroll event, and Enter may come before the browser's own.
    list.dispatchEvent(new Event('scroll'))
  })
}

/** Chooses the option that was meant. False if the list takes its marked option by itself. */
function takeMeant(field: HTMLInputElement, isMarked: boolean): boolean {
  const options = listOf(field)?.querySelectorAll<HTMLElement>('[role="option"]:not(.is-disabled)') ?? []
  const shown = [...options].filter(option => option.checkVisibility())
  const texts = shown.map(({ innerText }) => innerText)
  const meant = meantBy(field.value, texts)
  const isMeant = ({ innerText }: HTMLElement) => meant.includes(innerText)
  // Where several options can be chosen, the list always marks the last chosen one, so that mark doesn't count.
  const marked = isMarked ? '.is-hovering' : '.is-hovering:not(.is-multiple .is-selected)'
  // The list also marks the option that was chosen before if it contains what was typed. That counts only if no other
  // fits better.
  if (shown.some(option => option.matches(marked) && (isMarked || isMeant(option)))) return false
  const found = shown.find(isMeant)
  // Where several options can be chosen, a click on a chosen one would take it back. In a tree the first match may only
  // be the parent of the one that is meant.
  if (!found?.matches('.is-multiple .is-selected, .el-tree *')) found?.click()
  return true
}
