/** What a failure says for itself, else the fixed text. The browser's own failures would say it in English. */
export function errorText(error: unknown, fallback: string): string {
  return error instanceof Error && !(error instanceof DOMException) && error.message ? error.message : fallback
}
