const isField = (target: EventTarget | null) => target instanceof Element && target.matches('.el-range-input')

/**
 * The first day of a later period comes after the last day of the former one, and would be refused alone. Both days are
 * taken when the field is left then, or with Enter.
 */
export function takeWholePeriod(): void {
  let isHalf = false
  addEventListener(
    'change',
    event => {
      if (!(event.target instanceof Element) || !isField(event.target)) return
      const [first, last] = event.target.parentElement?.querySelectorAll('input') ?? []
      isHalf ||= !!first && !!last && first.value > last.value
      if (isHalf) event.stopPropagation()
    },
    { capture: true },
  )
  addEventListener('focusout', ({ relatedTarget }) => (isHalf &&= isField(relatedTarget)))
}
