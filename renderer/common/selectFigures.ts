const figures = '[inputmode="decimal"], [inputmode="numeric"], [type="number"]'

/** What is typed into a figure takes its place. Behind the "0.00" that stands there, 80 would become 0.0080. */
export function selectFigures(): void {
  addEventListener('focusin', ({ target }) => {
    if (target instanceof HTMLInputElement && target.matches(figures)) target.select()
  })
}
