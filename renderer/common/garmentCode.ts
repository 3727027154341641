/**
 * A label says "L1:", its site, ":" and the garment's code; the lists know the code alone. Behind what a search field
 * held before, too, only the code counts.
 */
export const garmentCode = (scanned: string) => scanned.slice(scanned.lastIndexOf(':') + 1)

export const isScanOf = (scanned: string, itemCode: string) =>
  itemCode !== '' && [scanned, garmentCode(scanned)].includes(itemCode.toUpperCase())
