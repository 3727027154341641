import { get, getPage, post } from '../core/client'

export type ShiftStatus = 'OPEN' | 'CLOSED'

/** What a shift adds up to. Amounts are yuan texts with two decimals. */
export interface ShiftFigures {
  order_count: number
  payable_amount: string
  total_amount: string
  refund_amount: string
  net_amount: string
  cash_amount: string
  wechat_amount: string
  alipay_amount: string
  balance_amount: string
  points_amount: string
  other_amount: string
}

export interface ShiftRecord extends Partial<ShiftFigures> {
  id: number
  shift_no: string
  status: ShiftStatus
  start_time: number
  /** 0 or missing while it runs. */
  end_time?: number
  /** The user who has closed the shift, or opened it while it still runs. */
  user_id: number
  remark: string
  /** The figures were stored when the shift was closed, and are final. */
  is_snapshot?: boolean
}

/** A closed shift's figures as they were kept, or a running one's up to `end_time`. */
export interface ShiftStatement extends ShiftFigures, Omit<ShiftRecord, 'id' | keyof ShiftFigures> {
  end_time: number
  is_snapshot: boolean
}

export const getCurrentShift = (storeId: number) => get<ShiftRecord | null>(`laundry/store/${storeId}/shift/current`)
export const openShift = (storeId: number, remark: string) =>
  post<ShiftRecord>(`laundry/store/${storeId}/shift/open`, { remark })
export const getShiftPage = (storeId: number, query: { page: number; limit: number; status: ShiftStatus | '' }) =>
  getPage<ShiftRecord>(`laundry/store/${storeId}/shift`, query)
export const getShift = (storeId: number, id: number) => get<ShiftStatement>(`laundry/store/${storeId}/shift/${id}`)
export const previewShift = (storeId: number, id: number) =>
  get<ShiftStatement>(`laundry/store/${storeId}/shift/${id}/preview`)
export const closeShift = (storeId: number, id: number, remark: string) =>
  post<ShiftStatement>(`laundry/store/${storeId}/shift/${id}/close`, { remark })
