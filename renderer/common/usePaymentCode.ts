import { shallowReactive } from 'vue'
import { errorText } from './values/errorText'
import { qrImage } from './files/qrImage'
import { useIsLeft } from './deeds/useIsLeft'

export interface PaymentCode {
  /** The picture; empty while it loads and when none could be had. */
  image: string
  loading: boolean
  /** Why there is none. */
  failure: string
}

/**
 * QR codes with which orders are paid by phone. Each is kept with its order, so that none is shown for another one. A
 * code is asked for only once: the back-end may refuse a second one.
 */
export function usePaymentCode(askFor: (orderId: number) => Promise<string>, width = 220) {
  const codes = shallowReactive(new Map<number, PaymentCode>())
  const isLeft = useIsLeft()

  /** Asks for an order's code and returns what went wrong, or an empty text. Does nothing once the screen was left. */
  async function ask(orderId: number): Promise<string> {
    if (isLeft() || codes.has(orderId)) return ''
    codes.set(orderId, { image: '', loading: true, failure: '' })
    try {
      const image = await qrImage(await askFor(orderId), { width, margin: 2 })
      codes.set(orderId, { image, loading: false, failure: '' })
      return ''
    } catch (error) {
      const failure = errorText(error, '请求失败，请稍后重试')
      codes.set(orderId, { image: '', loading: false, failure })
      return failure
    }
  }

  return { codes, ask }
}
