import axios, { AxiosError, type AxiosRequestConfig, type AxiosResponse } from 'axios'
import { errorText } from '../common/errorText'
import { readPersistedAuth } from './persisted-auth'
import { settings } from './settings'

/** The body of every JSON reply of the back-end. */
export interface ApiEnvelope<T = unknown> {
  code: number
  msg: string
  data: T
}

/** A page of a list, asked for with `page` (from 1) and `limit`. */
export interface PageResult<T> {
  data: T[]
  total: number
  last_page?: number
}

/** The one error of back-end calls. `code` is 0 when no answer of the back-end came. */
export class ApiError extends Error {
  constructor(
    message: string,
    readonly code: number = 0,
    readonly response?: unknown,
  ) {
    super(message)
    this.name = 'ApiError'
  }
}

export interface RequestOptions {
  params?: object
  responseType?: 'arraybuffer'
  headers?: Record<string, string>
  timeout?: number
  signal?: AbortSignal
  onUploadProgress?: AxiosRequestConfig['onUploadProgress']
}

let endLogin: () => void = () => {}

/** Says what happens to a login that the back-end no longer accepts. */
export function onLoginRefused(handler: () => void): void {
  endLogin = handler
}

const transport = axios.create({
  baseURL: settings.adminApiUrl,
  timeout: Number.isFinite(Number(settings.requestTimeout)) ? Number(settings.requestTimeout) : 15000,
  headers: { lang: 'zh-cn' },
})

transport.interceptors.request.use(config => {
  const { token, siteId } = readPersistedAuth()
  if (token) config.headers.set('token', token)
  if (siteId > 0) config.headers.set('site-id', String(siteId))
  return config
})

transport.interceptors.response.use(
  reply => (reply.config.responseType === 'arraybuffer' ? checkBytes(reply) : checkEnvelope(reply)),
  error => {
    if (error instanceof AxiosError && error.response?.status === 401) endLoginOf(error.response.config)
    throw transportError(error)
  },
)

function checkEnvelope(reply: AxiosResponse): AxiosResponse {
  const { code, msg } = envelope(reply.data)
  if (code === 1) return reply
  if (code === 401) endLoginOf(reply.config)
  throw new ApiError(msg || '请求失败', code, reply.data)
}

/** A JSON body in place of a file is always a refusal. */
function checkBytes(reply: AxiosResponse): AxiosResponse {
  if (!String(reply.headers['content-type'] ?? '').includes('application/json')) return reply
  const body = parseBytes(reply.data)
  const { code, msg } = envelope(body)
  if (code === 401) endLoginOf(reply.config)
  throw new ApiError(msg || '文件下载失败', code, body)
}

function parseBytes(bytes: ArrayBuffer): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(bytes))
  } catch {
    throw new ApiError('下载响应解析失败')
  }
}

/** No answer, or one with an HTTP error status, which may still say why. */
export function transportError(error: unknown): ApiError {
  if (error instanceof ApiError) return error
  if (!(error instanceof AxiosError)) return new ApiError(errorText(error, '网络连接失败'))
  const body = error.config?.responseType === 'arraybuffer' ? undefined : error.response?.data
  const { code, msg } = envelope(body)
  return new ApiError(msg || describe(error), code, body)
}

function describe({ code, response }: AxiosError): string {
  if (code === AxiosError.ERR_CANCELED) return '请求已取消'
  if (code === AxiosError.ECONNABORTED || code === AxiosError.ETIMEDOUT) return '网络连接超时，请稍后重试'
  return response ? `服务器暂时无法处理请求（${response.status}）` : '网络连接失败'
}

/** A refusal of an earlier login's request says nothing about the present login. */
function endLoginOf(request: AxiosRequestConfig): void {
  const sent = String(request.headers?.token ?? '')
  if (sent === readPersistedAuth().token) endLogin()
}

/** Whatever is no envelope reads as one without a code. */
function envelope(body: unknown): Pick<ApiEnvelope, 'code' | 'msg'> {
  const { code = 0, msg = '' } = (body ?? {}) as Partial<ApiEnvelope>
  return { code, msg }
}

/** Every call of the admin API goes through this client, with a path relative to its address. */
export const client = {
  get: (path: string, options?: RequestOptions) => transport.get(path, options),
  post: (path: string, body?: object, options?: RequestOptions) => transport.post(path, body, options),
  put: (path: string, body?: object, options?: RequestOptions) => transport.put(path, body, options),
  delete: (path: string, options?: RequestOptions) => transport.delete(path, options),
}

// The four calls as the API modules use them: what comes back is the envelope's data.
const data = <T>(reply: AxiosResponse<ApiEnvelope<T>>) => reply.data.data

export const get = async <T>(path: string, params?: object, options?: RequestOptions): Promise<T> =>
  data(await client.get(path, { ...options, params }))
export const post = async <T = void>(path: string, body?: object, options?: RequestOptions): Promise<T> =>
  data(await client.post(path, body, options))
export const put = async <T = void>(path: string, body?: object, options?: RequestOptions): Promise<T> =>
  data(await client.put(path, body, options))
export const del = async <T = void>(path: string, params?: object): Promise<T> =>
  data(await client.delete(path, { params }))
