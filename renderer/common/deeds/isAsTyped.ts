/** Whether a record holds what was typed; the back-end may write "5" as "5.00", and nothing as 0. */
export function isAsTyped<Typed extends object>(typed: Typed, record: { [Field in keyof Typed]?: unknown }): boolean {
  const plain = (value: unknown) => {
    const text = String(value ?? '')
    return /^\d+(\.\d+)?$/.test(text) ? String(Number(text) || '') : text
  }
  return (Object.keys(typed) as (keyof Typed)[]).every(field => plain(typed[field]) === plain(record[field]))
}
