import { toDataURL } from 'qrcode'

/** "L1:", the site's code, ":" and the garment's code: what the shop's scanners read from a label. */
export function garmentQrPayload(value: unknown): string {
  const payload = String(value ?? '')
    .trim()
    .toUpperCase()
  if (payload.length > 67 || !/^L1:[1-9A-Z][0-9A-Z]*:LI[0-9A-Z]+$/.test(payload)) throw new Error('衣物二维码数据无效')
  return payload
}

/** The garment's code as a picture that a page can carry in itself. */
export const garmentQrImage = (payload: unknown) =>
  toDataURL(garmentQrPayload(payload), { errorCorrectionLevel: 'Q', margin: 4, scale: 8 })
