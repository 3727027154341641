import { expect, test, vi } from 'vitest'
import { client } from '../core/client'
import { getMemberCoupons } from './coupons'
import { getOrderItemReadyOptions, resolveGarmentQr } from './garments'
import { getLaundryMemberLevels } from './members'
import { getOrderDetail, getOrderPage } from './orders'
import { getRolePage } from './staff'

const answer = (data: unknown) => vi.spyOn(client, 'get').mockResolvedValueOnce({ data: { data } } as never)

test('fields that records leave out, or send as null or as text, are filled in for the screens', async () => {
  answer({ data: [{ id: 1 }, { id: 2, items: null }], total: 2 })
  const { data } = await getOrderPage({ page: 1, limit: 15 })
  expect(data.map(({ items, payment_methods }) => [items, payment_methods])).toEqual([
    [[], []],
    [[], []],
  ])

  answer({ id: 1, payments: null, items: [{ id: 7, remark: null }] })
  expect(await getOrderDetail(1)).toMatchObject({ items: [{ id: 7, remark: '' }], payments: [], timeline: [] })

  answer({ ready_options: { manual_override_allowed: 0 } })
  expect((await getOrderItemReadyOptions(7)).conveyors).toEqual([])
  const scanned = { data: { data: { item_id: 7, ready_options: { conveyors: null } } } }
  vi.spyOn(client, 'post').mockResolvedValueOnce(scanned as never)
  expect((await resolveGarmentQr('L1:S102:LI1')).ready_options.conveyors).toEqual([])

  answer({ data: [{ role_id: 1, scope_config: null }], total: 1 })
  expect((await getRolePage()).data).toEqual([{ role_id: 1, scope_config: {} }])

  answer([{ level_name: '普通会员', is_default: '1', status: '1' }])
  expect(await getLaundryMemberLevels()).toEqual([{ level_name: '普通会员', is_default: 1, status: 1 }])
  for (const getList of [getLaundryMemberLevels, () => getMemberCoupons(7)]) {
    answer(null)
    expect(await getList()).toEqual([])
  }

  for (const emptyPage of [{ total: 0 }, { data: null, total: 0 }, { data: {}, total: 0 }, null]) {
    answer(emptyPage)
    expect((await getRolePage()).data).toEqual([])
  }
})
