/**
 * A label says "L1:", its site, ":" and the garment's code; the lists know the code alone. Behind what a search field
 * held before, too, only the code counts. Other texts stay whole: a time has a colon, too.
 */
export const garmentCode = (scanned: string) => scanned.replace(/^.*L1:[^:]*:/i, '')

/** Some scanners type small letters. */
export function isScanOf(scanned: string, itemCode: string): boolean {
  const code = itemCode.toUpperCase()
  return code !== '' && [scanned, garmentCode(scanned)].some(text => text.toUpperCase() === code)
}
