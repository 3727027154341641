import axios, { AxiosError, type AxiosRequestConfig, type AxiosResponse } from 'axios'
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

/** The auth store says here how a login ends that the back-end no longer accepts. */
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
    throw transportError(error)
  },
)

function checkEnvelope(reply: AxiosResponse): AxiosResponse {
  const body = envelope(reply.data)
  if (body?.code === 1) return reply
  if (body?.code === 401) endLoginOf(reply.config)
  throw new ApiError(body?.msg || '请求失败', body?.code ?? 0, reply.data)
}

/** A JSON body in place of a file is always a refusal. */
function checkBytes(reply: AxiosResponse): AxiosResponse {
  if (!String(reply.headers['content-type'] ?? '').includes('application/json')) return reply
  const body = envelope(parseBytes(reply.data))
  if (!body) throw new ApiError('下载响应解析失败')
  if (body.code === 401) endLoginOf(reply.config)
  throw new ApiError(body.msg || '文件下载失败', body.code, body)
}

function transportError(error: unknown): ApiError {
  if (error instanceof ApiError) return error
  if (!(error instanceof AxiosError)) return new ApiError(error instanceof Error ? error.message : '网络连接失败')
  if (error.response?.status === 401) endLoginOf(error.response.config)
  const body = error.config?.responseType === 'arraybuffer' ? undefined : error.response?.data
  const { msg, code } = envelope(body) ?? { msg: '', code: 0 }
  return new ApiError(msg || error.message || '网络连接失败', code, body)
}

/** A refusal of an earlier login's request says nothing about the present login. */
function endLoginOf(request: AxiosRequestConfig): void {
  const sent = String(request.headers?.token ?? '')
  if (sent === readPersistedAuth().token) endLogin()
}

function envelope(body: unknown): ApiEnvelope | null {
  return body !== null && typeof body === 'object' && 'code' in body ? (body as ApiEnvelope) : null
}

function parseBytes(bytes: ArrayBuffer): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(bytes))
  } catch {
    return null
  }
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
