export interface QrLook {
  /** The picture's width in pixels. */
  width?: number
  /** Instead of `width`: pixels for each module. */
  scale?: number
  /** The quiet zone in modules. */
  margin: number
  dark?: string
  /** How much of the code may be worn off: M is 15 %, Q is 25 %. */
  level?: 'M' | 'Q'
}

/** A QR code as the data address of a PNG picture. */
export async function qrImage(text: string, look: QrLook): Promise<string> {
  const { dark = '#000000', level = 'M', ...size } = look
  const { toDataURL } = await import('qrcode')
  return toDataURL(text, { ...size, errorCorrectionLevel: level, color: { dark, light: '#ffffff' } })
}
