import type {
  NewProductionBatch,
  ProductionBatch,
  ProductionBatchStatus,
  ProductionCandidate,
  ProductionStartResult,
} from '../../../renderer/api/production'
import type { PageResult } from '../../../renderer/core/client'
import type { Account } from '../accounts/accounts'
import { factoryOf } from '../factories/factories'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import type { State } from '../state'
import {
  addBatch,
  type BaggedGarment,
  type Batch,
  type BatchGarment,
  cancelBatch,
  candidates,
  completeBatch,
  startBatch,
} from './batches'

const statusNames: Record<ProductionBatchStatus, string> = {
  DRAFT: '草稿',
  READY: '待开始',
  PROCESSING: '加工中',
  COMPLETED: '已完成',
  CANCELLED: '已取消',
}

export function productionRoutes({ admin }: Routes, state: State) {
  admin.get(
    'laundry/factory/production/candidates',
    'laundry_factory_production_candidates',
    ({ account, query }): ProductionCandidate[] =>
      candidates(state, factoryOf(state, account, Number(query.factory_id)).id).map(candidate),
  )
  admin.get(
    'laundry/factory/production',
    'laundry_factory_production_list',
    ({ account, query }): PageResult<ProductionBatch> => {
      const { id } = factoryOf(state, account, Number(query.factory_id))
      const found = state.batches
        .filter(({ factory_id }) => factory_id === id)
        .filter(({ status }) => !query.status || status === query.status)
        .filter(({ batch_no, batch_name }) =>
          [batch_no, batch_name].some(text => text.toLowerCase().includes((query.keyword ?? '').toLowerCase())),
        )
        .reverse()
      const page = pageOf(found, query)
      return { ...page, data: page.data.map(shownBatch) }
    },
  )
  admin.get('laundry/factory/production/:id', 'laundry_factory_production_info', ({ account, id }) =>
    wholeBatch(batchOf(account, id)),
  )
  admin.post(
    'laundry/factory/production',
    'laundry_factory_production_add',
    ({ account, body }: Call<NewProductionBatch>): ProductionBatch => {
      const { id: factory_id } = factoryOf(state, account, body.factory_id)
      const waiting = new Map(candidates(state, factory_id).map(one => [one.sent.id, one]))
      const ids = [...new Set(body.item_ids)]
      if (!ids.length || ids.length > 200) throw new Refusal('单个批次须有 1 至 200 件衣物')
      const garments = ids.map(id => waiting.get(id) ?? refuse(state, id))
      return wholeBatch(addBatch(state, { ...body, factory_id, garments }))
    },
  )
  admin.post(
    'laundry/factory/production/start-ready',
    'laundry_factory_production_start_ready',
    ({ account, body }: Call<{ factory_id: number }>): ProductionStartResult => {
      const { id: factory_id } = factoryOf(state, account, body.factory_id)
      const garments = candidates(state, factory_id).slice(0, 200)
      if (!garments.length) throw new Refusal('暂无待加工衣物')
      const batch = addBatch(state, { factory_id, garments, batch_name: '一键开工' })
      const result = startBatch(state, batch, account.real_name)
      return { batch: wholeBatch(batch), result }
    },
  )
  admin.post(
    'laundry/factory/production/:id/start',
    'laundry_factory_production_start',
    ({ account, id }): ProductionStartResult => {
      const batch = batchOf(account, id)
      const result = startBatch(state, batch, account.real_name)
      return { batch: wholeBatch(batch), result }
    },
  )
  admin.post('laundry/factory/production/:id/complete', 'laundry_factory_production_complete', ({ account, id }) => {
    const batch = batchOf(account, id)
    completeBatch(batch)
    return wholeBatch(batch)
  })
  admin.post('laundry/factory/production/:id/cancel', 'laundry_factory_production_cancel', ({ account, id }) =>
    cancelBatch(batchOf(account, id)),
  )

  function batchOf(account: Account, id: number): Batch {
    const batch = state.batches.find(batch => batch.id === id)
    if (!batch) throw new Refusal('生产批次不存在', 404)
    factoryOf(state, account, batch.factory_id)
    return batch
  }

  const shownBatch = ({ items, ...batch }: Batch): ProductionBatch => ({
    ...batch,
    factory_name: state.factories.find(({ id }) => id === batch.factory_id)?.factory_name ?? '',
    item_count: items.length,
    status_name: statusNames[batch.status],
  })
  const wholeBatch = (batch: Batch): ProductionBatch => ({
    ...shownBatch(batch),
    items: batch.items.map(one => shownGarment(one, batch.status)),
  })

  const candidate = ({ bag, sent }: BaggedGarment): ProductionCandidate => ({
    id: sent.id,
    factory_order_id: bag.id,
    factory_order_no: bag.factory_order_no,
    factory_item_code: sent.garment.item_code,
    service_name: sent.garment.service_name,
    wash_method_name: sent.garment.wash_method_name,
    service_level_name: sent.garment.service_level_name,
    source_store_name: state.stores.find(({ id }) => id === bag.store_id)?.store_name ?? '',
    settlement_price: sent.settlement_price,
  })
}

function refuse({ factoryOrders }: State, itemId: number): never {
  const sent = factoryOrders.flatMap(({ items }) => items).find(({ id }) => id === itemId)
  throw new Refusal(`衣物 ${sent?.garment.item_code ?? itemId} 已加入其他批次或状态已变化`, 409)
}

function shownGarment({ bag, sent, block_reason }: BatchGarment, batch: ProductionBatchStatus) {
  const [status, status_name] = block_reason
    ? ['BLOCKED', '已阻塞']
    : batch === 'DRAFT' || batch === 'READY'
      ? ['PENDING', '待加工']
      : [batch, statusNames[batch]]
  return {
    factory_item_code: sent.garment.item_code,
    factory_order_no: bag.factory_order_no,
    service_name: sent.garment.service_name,
    wash_method_name: sent.garment.wash_method_name,
    settlement_price: sent.settlement_price,
    status,
    status_name,
    block_reason,
  }
}
