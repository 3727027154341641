/** The last scan that the back-end took. */
export interface RecentFactoryScan {
  /** As `normalizeFactoryScan` gives it. */
  code: string
  /** When its answer came, in milliseconds. */
  scannedAt: number
}

const FACTORY_SCAN_DUPLICATE_WINDOW_MS = 1500

/** As the back-end knows codes: some scanners add blanks, some type small letters. */
export const normalizeFactoryScan = (value: string) => value.trim().toUpperCase()

/** The scanner has read the same label twice. */
export function isRecentFactoryScan(
  recent: RecentFactoryScan | null | undefined,
  code: string,
  now: number,
  windowMs = FACTORY_SCAN_DUPLICATE_WINDOW_MS,
): boolean {
  const scanned = normalizeFactoryScan(code)
  return !!recent && scanned !== '' && recent.code === scanned && now - recent.scannedAt < windowMs
}
