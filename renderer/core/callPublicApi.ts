import axios from 'axios'
import { ApiError, transportError, type ApiEnvelope } from './client'
import { publicApiBaseUrl } from './settings'

/** Calls the public API. It gets neither token nor site, so it works before anybody has signed in. */
export async function callPublicApi<T>(path: string, failure: string, body?: object): Promise<T> {
  const { data: reply } = await axios
    .request<ApiEnvelope<T> | null>({
      url: new URL(path, publicApiBaseUrl()).href,
      method: body ? 'post' : 'get',
      data: body,
      headers: { lang: 'zh-cn' },
      timeout: 15_000,
    })
    .catch(error => {
      throw transportError(error)
    })
  if (reply?.code !== 1) throw new ApiError(reply?.msg || failure, reply?.code ?? 0, reply)
  return reply.data
}
