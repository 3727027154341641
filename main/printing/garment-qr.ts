import { toDataURL } from 'qrcode'

/** Checks the text of a garment's QR code: "L1:", the site's code, ":" and the garment's code. */
export function garmentQrPayload(value: unknown): string {
  const payload = String(value ?? '')
    .trim()
    .toUpperCase()
  if (payload.length > 67 || !/^L1:[1-9A-Z][0-9A-Z]*:LI[0-9A-Z]+$/.test(payload)) throw new Error('衣物二维码数据无效')
  return payload
}

/** The garment's QR code as a data address, so that the printed page has nothing to load. */
export const garmentQrImage = (payload: unknown) =>
  toDataURL(garmentQrPayload(payload), { errorCorrectionLevel: 'Q', margin: 4, scale: 8 })
