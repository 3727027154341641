import { get, getPage } from '../core/client'

/** A request that somebody has made. */
export interface OperationLogRecord {
  id: number
  create_time: number | string
  username: string
  /** The request's method. */
  type: string
  url: string
  operation: string
  /** A record, or its JSON text. */
  params: unknown
  ip: string
  device?: string
}

export interface OperationLogFilters {
  page: number
  limit: number
  username: string
  type: string
  /** A part of the address. */
  url: string
  create_time: string[]
}

export const getOperationLogs = (filters: OperationLogFilters) => getPage<OperationLogRecord>('site/log', filters)
export const getOperationLogInfo = (id: number) => get<OperationLogRecord>(`site/log/${id}`)
