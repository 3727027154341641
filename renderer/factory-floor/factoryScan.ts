/** The last scan that the back-end took. */
export interface RecentFactoryScan {
  /** Normalized by `normalizeFactoryScan`. */
  code: string
  /** When its answer came, in milliseconds. */
  scannedAt: number
}

const FACTORY_SCAN_DUPLICATE_WINDOW_MS = 1500

/** A code as the back-end stores it: some scanners add blanks or type small letters. */
export const normalizeFactoryScan = (value: string) => value.trim().toUpperCase()

/** Whether the scanner has just read the same label a second time. */
export function isRecentFactoryScan(
  recent: RecentFactoryScan | null | undefined,
  code: string,
  now: number,
  windowMs = FACTORY_SCAN_DUPLICATE_WINDOW_MS,
): boolean {
  const scanned = normalizeFactoryScan(code)
  return !!recent && scanned !== '' && recent.code === scanned && now - recent.scannedAt < windowMs
}
