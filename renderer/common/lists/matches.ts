/** Whether one of the texts contains what was typed, in any letter case. An empty search matches everything. */
export function matches(typed: string, ...texts: (string | null | undefined)[]): boolean {
  const wanted = typed.trim().toLowerCase()
  return !wanted || texts.some(text => text?.toLowerCase().includes(wanted))
}
