/** Whether one of the texts holds what was typed, in any letter case; nothing typed is in all. */
export function matches(typed: string, ...texts: (string | null | undefined)[]): boolean {
  const wanted = typed.trim().toLowerCase()
  return !wanted || texts.some(text => text?.toLowerCase().includes(wanted))
}
