import type { ProductionBatchStatus } from '../../../renderer/api/production'
import { nextOfDay } from '../days'
import { addLog, type FactoryOrder, reach, type SentGarment } from '../factoryOrders/factoryOrders'
import { Refusal } from '../frame'
import { cents } from '../money'
import { partnershipOf } from '../partnerships/partnerships'
import { charge } from '../partnerships/prepaidAccounts'
import type { State } from '../state'
import { follow } from './follow'

declare module '../state' {
  interface State {
    /** The oldest first. */
    batches: Batch[]
  }
}

/** Garments that are washed together. */
export interface Batch {
  id: number
  batch_no: string
  batch_name: string
  remark: string
  factory_id: number
  status: ProductionBatchStatus
  create_time: number
  started_at: number
  completed_at: number
  items: BatchGarment[]
}

/** A garment with the factory order (the bag) in which it came. */
export interface BaggedGarment {
  bag: FactoryOrder
  sent: SentGarment
}

export interface BatchGarment extends BaggedGarment {
  /** Why its washing couldn't begin; empty: it could, or nobody has tried. */
  block_reason: string
}

/** All garments that were sent to a factory, the oldest bag first. */
export const garmentsOf = (state: State, factoryId: number): BaggedGarment[] =>
  state.factoryOrders
    .filter(({ partner_id }) => partnershipOf(state, partner_id)?.factory_id === factoryId)
    .flatMap(bag => bag.items.map(sent => ({ bag, sent })))

/** Garments that were checked in and are in no batch yet. */
export function candidates(state: State, factoryId: number): BaggedGarment[] {
  const taken = new Set(
    state.batches.filter(({ status }) => status !== 'CANCELLED').flatMap(({ items }) => items.map(({ sent }) => sent)),
  )
  return garmentsOf(state, factoryId).filter(
    ({ sent }) => sent.garment.factory_status === 'FACTORY_RECEIVED' && !taken.has(sent),
  )
}

interface NewBatch {
  factory_id: number
  garments: BaggedGarment[]
  batch_name?: string
  remark?: string
}

export function addBatch(
  state: State,
  { factory_id, garments, batch_name = '', remark = '' }: NewBatch,
  now = Date.now() / 1000,
): Batch {
  const batch: Batch = {
    id: (state.batches.at(-1)?.id ?? 400) + 1,
    batch_no: nextOfDay(state, 'PC', now),
    batch_name,
    remark,
    factory_id,
    status: 'READY',
    create_time: Math.floor(now),
    started_at: 0,
    completed_at: 0,
    items: garments.map(({ bag, sent }) => ({ bag, sent, block_reason: '' })),
  }
  state.batches.push(batch)
  return batch
}

/** Starts washing every garment that its store can pay for. A repeated start tries the blocked ones again. */
export function startBatch(state: State, batch: Batch, by: string) {
  if (batch.status === 'COMPLETED' || batch.status === 'CANCELLED') throw new Refusal('该批次已结束，不能开始加工', 409)
  const now = Math.floor(Date.now() / 1000)
  const tried = batch.items.filter(({ sent }) => !sent.processing_time)
  for (const one of tried) {
    one.block_reason = begin(state, one, now)
    if (one.block_reason) continue
    if (!one.bag.logs.some(({ action_code }) => action_code === 'START_PROCESSING')) {
      addLog(one.bag, 'START_PROCESSING', by, now)
    }
    follow(one.bag)
  }
  batch.status = 'PROCESSING'
  batch.started_at ||= now
  const blocked_count = tried.filter(({ block_reason }) => block_reason).length
  return { success_count: tried.length - blocked_count, blocked_count }
}

function begin(state: State, { bag, sent }: BaggedGarment, now: number): string {
  const { garment, settlement_price } = sent
  const partnership = partnershipOf(state, bag.partner_id)
  if (!partnership || garment.factory_status !== 'FACTORY_RECEIVED') return '衣物状态已变化，不能开始加工'
  const { item_code, service_name } = garment
  const reason = charge(partnership, { item_code, service_name, price: cents(settlement_price) }, now)
  if (reason) return reason
  sent.processing_time = now
  reach(sent, 'FACTORY_PROCESSING', now)
  return ''
}

export function completeBatch(batch: Batch, now = Math.floor(Date.now() / 1000)): void {
  if (batch.status !== 'PROCESSING') throw new Refusal('该批次不在加工中', 409)
  if (batch.items.some(({ block_reason }) => block_reason)) throw new Refusal('仍有衣物被阻塞，请处理后重试阻塞衣物')
  batch.status = 'COMPLETED'
  batch.completed_at = now
}

export function cancelBatch(batch: Batch): void {
  if (batch.status !== 'DRAFT' && batch.status !== 'READY') throw new Refusal('只能取消未开始的批次', 409)
  batch.status = 'CANCELLED'
}
