const isField = (target: EventTarget | null) => target instanceof Element && target.matches('.el-range-input')

/**
 * When a later period is typed, its first day comes after the old last day, and the field would refuse it. Both days
 * are then taken together when the field is left, or with Enter.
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
