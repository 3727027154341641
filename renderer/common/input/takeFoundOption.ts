import { garmentCode } from './garmentCode'
import { meantBy } from './meantBy'
import { isList, takesCodes } from './scanTakers'

const listOf = (field: Element) => document.getElementById(field.getAttribute('aria-controls') ?? '')

/** An open list takes Ctrl + Enter for its marked option. Where none is marked, it would keep the key and do nothing. */
export const isForList = ({ target }: Event) =>
  target instanceof HTMLInputElement &&
  target.ariaExpanded === 'true' &&
  listOf(target)?.querySelector('.is-hovering') != null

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
      if (defaultPrevented || !(target instanceof HTMLInputElement) || !isList(target)) return
      // A finger that rests on it takes back the word, and nothing that was chosen before.
      if (key === 'Backspace' && event.repeat && !target.value) event.stopImmediatePropagation()
      if (key !== 'Enter' || !target.value || target.ariaExpanded !== 'true') return
      if (!takeMeant(target, isMarked, event.ctrlKey)) return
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

/** False where Enter has something else to do: the list takes its marked option then, or a garment is looked up. */
function takeMeant(field: HTMLInputElement, isMarked: boolean, confirms: boolean): boolean {
  const options = listOf(field)?.querySelectorAll<HTMLElement>('[role="option"]:not(.is-disabled)') ?? []
  const shown = [...options].filter(option => option.checkVisibility())
  const texts = shown.map(({ innerText }) => innerText)
  const meant = meantBy(field.value, texts)
  const isMeant = ({ innerText }: HTMLElement) => meant.includes(innerText)
  // Of several that can be chosen, whatever is typed marks the last chosen one.
  const marked = isMarked ? '.is-hovering' : '.is-hovering:not(.is-multiple .is-selected)'
  // What was chosen before is marked, too, where what was typed is a part of it.
  if (shown.some(option => option.matches(marked) && (isMarked || isMeant(option)))) return false
  const found = shown.find(isMeant)
  // A garment's label is looked up elsewhere.
  if (!found && takesCodes(field) && garmentCode(field.value) !== field.value) return false
  // Left for a moment, the field keeps the word, and what Ctrl + Enter confirms judges it: the next scan would replace it.
  if (!found && confirms && field.closest('[data-keeps-word]')) {
    field.blur()
    field.focus()
    return false
  }
  // Of several that can be chosen, a second press would take it back. In a tree the first one may be what it lies in.
  if (!found?.matches('.is-multiple .is-selected, .el-tree *')) found?.click()
  return true
}
