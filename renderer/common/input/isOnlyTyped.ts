/**
 * For a list's `blur.capture`: whether a name was typed into it, but not chosen. The list itself goes back to the former
 * choice, or to the one that it began with, and nobody in a hurry sees that. After a scan into the list the cursor goes
 * nowhere at first, which doesn't count. A press beside the dialog does, though the cursor goes nowhere then, too.
 */
export const isOnlyTyped = ({ target, relatedTarget }: FocusEvent) =>
  (relatedTarget ?? document.querySelector(':active')) !== null &&
  target instanceof HTMLInputElement &&
  target.value !== ''
