import { qrImage } from '../common/files/qrImage'

/** The garment's QR code as it is printed: large and sturdy enough for a label that goes through the wash. */
export const garmentQrImage = (payload: string) => qrImage(payload, { scale: 8, margin: 4, level: 'Q' })
