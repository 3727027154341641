/** The marks of a chart's scale, the lowest first: the scale runs from the first to the last. */
export type Axis = readonly { value: number; label: string }[]

/** An axis of equal steps from one end to the other. */
export const evenAxis = (min: number, max: number, steps: number, label: (value: number) => string): Axis =>
  Array.from({ length: steps + 1 }, (_, at) => {
    const value = min + ((max - min) * at) / steps
    return { value, label: label(value) }
  })

/** The ends of a scale that holds all values and 0. */
export function reach(values: readonly number[]): [min: number, max: number] {
  const min = Math.min(0, ...values)
  const max = Math.max(0, ...values)
  return [min, max === min ? min + 1 : max]
}
