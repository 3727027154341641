import axios, { AxiosError, type AxiosRequestConfig, type AxiosResponse } from 'axios'
import { errorText } from '../common/values/errorText'
import { readPersistedAuth } from './persistedAuth'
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

/** The one error of back-end calls. `code` is the answer's, or 0 when none came or it had none. */
export class ApiError extends Error {
  constructor(
    message: string,
    readonly code: number = 0,
    readonly response?: unknown,
    /** The HTTP status; 0 when there was no answer at all. */
    readonly status: number = 0,
  ) {
    super(message)
    this.name = 'ApiError'
  }
}

/**
 * The back-end has refused, and nothing has changed: it gives a code, or the status 401 where the login has ended. After
 * any other failure of a write, a gateway's 504 with a code of its own included, nobody knows whether it was carried out.
 */
export const isRefusal = (error: unknown): boolean =>
  error instanceof ApiError && (error.code !== 0 || error.status === 401) && error.status < 500

/** No answer tells whether the request was carried out. It may not even have been sent. */
export const isUnanswered = (error: unknown): boolean => error instanceof ApiError && !isRefusal(error)

export interface RequestOptions {
  params?: object
  responseType?: 'arraybuffer'
  headers?: Record<string, string>
  timeout?: number
  signal?: AbortSignal
  onUploadProgress?: AxiosRequestConfig['onUploadProgress']
}

/** Without `responseType`, since `download` is for bytes. */
type JsonOptions = Omit<RequestOptions, 'responseType'>

let endLogin = async () => {}
/** The last run of `endLogin`. Several requests may be refused at once, and all of them wait for it. */
let ending = Promise.resolve()

/** Sets what happens when the back-end no longer accepts the login. The handler is done once the screen is gone. */
export function onLoginRefused(handler: () => Promise<void>): void {
  endLogin = handler
}

const transport = axios.create({
  baseURL: settings.adminApiUrl,
  // An empty setting gives 0, with which a request would wait for ever.
  timeout: Number(settings.requestTimeout) || 15_000,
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
  async error => {
    if (error instanceof AxiosError && error.response?.status === 401) await endLoginOf(error.response.config)
    throw transportError(error)
  },
)

async function checkEnvelope(reply: AxiosResponse): Promise<AxiosResponse> {
  const { code, msg } = envelope(reply.data)
  if (code === 1) return reply
  if (code === 401) await endLoginOf(reply.config)
  throw new ApiError(msg || '请求失败', code, reply.data, reply.status)
}

/** Where a file was asked for, a JSON body is always a refusal. */
async function checkBytes(reply: AxiosResponse): Promise<AxiosResponse> {
  if (!String(reply.headers['content-type'] ?? '').includes('application/json')) return reply
  const body = parseBytes(reply.data)
  const { code, msg } = envelope(body)
  if (code === 401) await endLoginOf(reply.config)
  throw new ApiError(msg || '文件下载失败', code, body, reply.status)
}

function parseBytes(bytes: ArrayBuffer): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(bytes))
  } catch {
    throw new ApiError('下载响应解析失败')
  }
}

/** For a request without an answer, or with an answer of an HTTP error status, which may give a reason. */
export function transportError(error: unknown): ApiError {
  if (error instanceof ApiError) return error
  if (!(error instanceof AxiosError)) return new ApiError(errorText(error, '网络连接失败'))
  const body = error.config?.responseType === 'arraybuffer' ? undefined : error.response?.data
  const { code, msg } = envelope(body)
  return new ApiError(msg || describe(error), code, body, error.response?.status)
}

const timedOut = '网络连接超时，请稍后重试'

function describe({ code, response }: AxiosError): string {
  if (code === AxiosError.ERR_CANCELED) return '请求已取消'
  if (code === AxiosError.ECONNABORTED || code === AxiosError.ETIMEDOUT) return timedOut
  return response ? `服务器暂时无法处理请求（${response.status}）` : '网络连接失败'
}

/**
 * Ends the login that a refused request was sent with, unless there is a new one by now. Waits until the screen is gone,
 * so that the failure is told as to any user who has left: by a reminder.
 */
async function endLoginOf(request: AxiosRequestConfig): Promise<void> {
  const sent = String(request.headers?.token ?? '')
  if (sent && sent === readPersistedAuth().token) ending = endLogin()
  await ending
}

/** Reads code and message of an answer. Anything else counts as an envelope without a code. */
function envelope(body: unknown): Pick<ApiEnvelope, 'code' | 'msg'> {
  const { code = 0, msg = '' } = (body ?? {}) as Partial<ApiEnvelope>
  return { code, msg }
}

/**
 * The HTTP client behind the calls below, except those for files. Paths are relative to the address of the admin API.
 */
export const client = {
  get: (path: string, options?: RequestOptions) => transport.get(path, options),
  post: (path: string, body?: object, options?: RequestOptions) => transport.post(path, body, options),
  put: (path: string, body?: object, options?: RequestOptions) => transport.put(path, body, options),
  delete: (path: string, options?: RequestOptions) => transport.delete(path, options),
}

// The calls that the API modules use. They return the envelope's data, or a file.
const data = <T>(reply: AxiosResponse<ApiEnvelope<T>>) => reply.data.data

export const get = async <T>(path: string, params?: object, options?: JsonOptions): Promise<T> =>
  data(await client.get(path, { ...options, params }))
export const post = async <T = void>(path: string, body?: object, options?: JsonOptions): Promise<T> =>
  data(await client.post(path, body, options))
export const put = async <T = void>(path: string, body?: object, options?: JsonOptions): Promise<T> =>
  data(await client.put(path, body, options))
export const del = async <T = void>(path: string, params?: object): Promise<T> =>
  data(await client.delete(path, { params }))

/**
 * Reads a page of a list. An empty page may come without a list of rows, or as nothing at all. `whole` fills in what a
 * row may lack.
 */
export const getPage = async <Row, More = object>(
  path: string,
  query: object,
  whole = (row: Row) => row,
): Promise<PageResult<Row> & More> => {
  const page = data<PageResult<Row> & More>(await client.get(path, { params: query }))
  const rows = Array.isArray(page?.data) ? page.data : []
  return { ...page, total: Number(page?.total) || 0, data: rows.map(row => whole(row)) }
}

/** A file, with the type that the back-end gives it. */
export const download = async (path: string, params?: object): Promise<Blob> => {
  const reply = await patiently(patience => transport.get(path, { ...patience, params, responseType: 'arraybuffer' }))
  return new Blob([reply.data], { type: String(reply.headers['content-type'] ?? '') })
}

export const upload = async <T = void>(path: string, parts: Record<string, Blob | string>): Promise<T> => {
  const body = new FormData()
  for (const [name, part] of Object.entries(parts)) body.append(name, part)
  return data(await patiently(patience => transport.post(path, body, patience)))
}

const longestSilence = 60_000

/** Files may take long on a slow line: a transfer is given up only when nothing has moved for a minute. */
export async function patiently<T>(send: (options: AxiosRequestConfig) => Promise<T>): Promise<T> {
  const silence = new AbortController()
  const giveUp = () => silence.abort()
  let timer = setTimeout(giveUp, longestSilence)
  const moved = () => {
    clearTimeout(timer)
    timer = setTimeout(giveUp, longestSilence)
  }
  try {
    return await send({ timeout: 0, signal: silence.signal, onUploadProgress: moved, onDownloadProgress: moved })
  } catch (error) {
    throw silence.signal.aborted ? new ApiError(timedOut) : error
  } finally {
    clearTimeout(timer)
  }
}
