/**
 * For a list's `blur.capture`: whether a name was typed into it, but not chosen. The list itself goes back to the former
 * choice, or to the one that it began with, and nobody in a hurry sees that. The cursor goes nowhere after a scan into
 * the list, which doesn't count, and after a press beside the dialog, which does. Only during a press something is
 * `:active`.
 */
export const isOnlyTyped = ({ target, relatedTarget }: FocusEvent) =>
  (relatedTarget ?? document.querySelector(':active')) !== null &&
  target instanceof HTMLInputElement &&
  target.value !== ''
