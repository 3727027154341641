import { mobilePagesBaseUrl } from '../../core/settings'

/** Where a phone takes photos for an order; its user signs in there. */
export const mobilePhotoUploadPage = () => `${mobilePagesBaseUrl()}/admin-wap/#/pages/scan/upload`

/** The page's address for one order, or for one garment of it. The page reads its hash route's query, if it has one. */
export function buildMobilePhotoUploadUrl(configuredUrl: string, orderId: number, itemId = 0): string {
  if (!Number.isSafeInteger(orderId) || orderId <= 0) throw new Error('invalid order id')
  if (!Number.isSafeInteger(itemId) || itemId < 0) throw new Error('invalid order item id')
  if (!configuredUrl.trim()) throw new Error('mobile photo upload url is empty')
  const address = new URL(configuredUrl.trim())
  if (!['https:', 'http:'].includes(address.protocol)) throw new Error('unsupported mobile photo protocol')
  if (address.hash.length <= 1) {
    setOrderParams(address.searchParams, orderId, itemId)
    return address.href
  }
  const [route = '', ...query] = address.hash.slice(1).split('?')
  if (!route) throw new Error('mobile photo hash route is empty')
  const params = new URLSearchParams(query.join('?'))
  setOrderParams(params, orderId, itemId)
  address.hash = `${route}?${params}`
  return address.href
}

function setOrderParams(params: URLSearchParams, orderId: number, itemId: number): void {
  params.set('order_id', String(orderId))
  if (itemId) params.set('item_id', String(itemId))
  else params.delete('item_id')
}
