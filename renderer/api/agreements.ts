import { callPublicApi } from '../core/callPublicApi'

export interface PublishedAgreement {
  title: string
  content: string
}

export const getPublishedAgreement = (code: string) =>
  callPublicApi<PublishedAgreement | null>(`laundry/agreement/${encodeURIComponent(code)}`, '协议读取失败')
