/**
 * Both days of a period are taken when its field is left, or with Enter. One by one, the first day of a later period
 * would be refused, since it comes after the last day of the former one, and that period's first day would stay.
 */
export function takeWholePeriod(): void {
  addEventListener(
    'change',
    event => {
      if (event.target instanceof Element && event.target.matches('.el-range-input')) event.stopPropagation()
    },
    { capture: true },
  )
}
