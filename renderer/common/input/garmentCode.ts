/**
 * Takes the garment's code out of a scanned label, "L1:<site>:<code>", since lists know only the code. What a search
 * field held before the scan is dropped with the rest. Other texts stay whole, even with a colon, as in a time.
 */
export const garmentCode = (scanned: string) => scanned.replace(/^.*L1:[^:]*:/i, '')

/** Some scanners type small letters. */
export function isScanOf(scanned: string, itemCode: string): boolean {
  const code = itemCode.toUpperCase()
  return code !== '' && [scanned, garmentCode(scanned)].some(text => text.toUpperCase() === code)
}
