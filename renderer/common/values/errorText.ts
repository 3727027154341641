/** The failure's own text, or else `fallback`, which also replaces the browser's own failures: those are in English. */
export function errorText(error: unknown, fallback: string): string {
  return error instanceof Error && !(error instanceof DOMException) && error.message ? error.message : fallback
}
