/** Finds a garment by what was scanned: its code, or the text of its printed label, which ends with the code. */
export function findGarment<Garment extends { item_code: string }>(
  garments: readonly Garment[],
  scanned: string,
): Garment | undefined {
  const text = scanned.trim().toUpperCase()
  const codeOf = ({ item_code }: Garment) => item_code.toUpperCase()
  return (
    (text && garments.find(garment => codeOf(garment) === text)) ||
    garments.find(garment => garment.item_code && text.endsWith(`:${codeOf(garment)}`))
  )
}
