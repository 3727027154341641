export interface QrLook {
  /** The picture's width in pixels. */
  width: number
  /** The quiet zone in modules. */
  margin: number
  dark?: string
}

/** A QR code as the data address of a PNG picture. */
export async function qrImage(text: string, { width, margin, dark = '#000000' }: QrLook): Promise<string> {
  const { toDataURL } = await import('qrcode')
  return toDataURL(text, { width, margin, errorCorrectionLevel: 'M', color: { dark, light: '#ffffff' } })
}
