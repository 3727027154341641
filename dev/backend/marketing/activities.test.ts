import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ActivityUpdate, MarketingActivityDetail } from '../../../renderer/api/marketing'
import { draftOf, normalizeTemplate, updateOf } from '../../../renderer/marketing/editor/activityDraft'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'
import { rechargeTiersIn } from './sales'

let backend: Backend
let call: Awaited<ReturnType<typeof signIn>>
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  call = await signIn(backend, 'chain-owner')
})
afterAll(() => backend.stop())

const seeded = (name: string) =>
  backend.state.activities.find(({ site_id, activity_name }) => site_id === 102 && activity_name === name)!
const contentOf = (name: string): ActivityUpdate => {
  const { rule, scopes, recharge_tiers, ...activity } = structuredClone(seeded(name))
  return { activity: activity as unknown as ActivityUpdate['activity'], rule, scopes, recharge_tiers }
}

test('what can’t be sold as it is written is refused', async () => {
  const wrong: [string, (content: ActivityUpdate) => unknown][] = [
    ['衬衫十次卡', ({ rule }) => (rule.purchase_price = '0')],
    ['衬衫十次卡', ({ rule }) => (rule.valid_days = 0)],
    ['秋冬大衣八五折', ({ rule }) => (rule.discount_value = '120')],
    ['秋冬大衣八五折', ({ activity }) => (activity.end_time = activity.start_time)],
    ['储值有礼', ({ recharge_tiers: [tier] }) => (tier!.recharge_amount = '')],
    ['储值有礼', ({ scopes: [stores] }) => (stores!.resource_ids = [11])],
  ]
  const before = backend.state.activities.length
  for (const [name, spoil] of wrong) {
    const content = contentOf(name)
    spoil(content)
    expect(await call('laundry/marketing_activity', { template_id: 0, ...content })).toMatchObject({ code: 400 })
  }
  expect(await call('laundry/marketing_activity', { template_id: 4, ...contentOf('元旦满二百减三十') })).toMatchObject({
    code: 400,
    msg: '该模板尚未授权使用',
  })
  expect(backend.state.activities).toHaveLength(before)
})

test('a state allows its own actions only, a level its own offers, and the clock ends what runs', async () => {
  const tiers = () => rechargeTiersIn(backend.state, 21).length
  const activity = seeded('储值有礼')
  const act = (action: string) => call(`laundry/marketing_activity/${activity.id}/${action}`, {})
  expect([tiers(), rechargeTiersIn(backend.state, 23)]).toEqual([3, []])
  expect(await act('publish')).toMatchObject({ code: 400 })
  expect(await act('pause')).toMatchObject({ code: 1 })
  expect(tiers()).toBe(0)
  expect(await act('resume')).toMatchObject({ code: 1 })
  const [one, other] = backend.state.members.filter(({ site_id }) => site_id === 102)
  Object.assign(other!, { member_level: one!.member_level + 1 })
  activity.scopes.push({ scope_scene: 'SALE', resource_type: 'MEMBER_LEVEL', resource_ids: [one!.member_level] })
  expect([one, other].map(member => rechargeTiersIn(backend.state, 21, member!.member_id).length)).toEqual([3, 0])
  activity.scopes.pop()
  activity.end_time = Math.floor(Date.now() / 1000)
  expect([tiers(), await act('pause')]).toMatchObject([0, { code: 400 }])
})

test('every template can be used as it is, and what was made from it can be edited', async () => {
  const [card] = backend.state.marketingTemplates
  backend.state.marketingTemplates.push({
    ...card!,
    id: 90,
    activity_type: 'COUPON',
    template_config_json: {
      market_price: 150,
      coupon_type: 'FIXED_AMOUNT',
      coupon_value: 20,
      discount_type: 'PERCENT',
    },
    editable_fields_json: null,
  })
  for (const template of backend.state.marketingTemplates) {
    template.can_use = true
    const asked = { template_id: template.id, ...updateOf(normalizeTemplate(template, 21)) }
    const { data, msg } = await call<{ id: number }>('laundry/marketing_activity', asked)
    expect(msg).toBe('操作成功')
    const path = `laundry/marketing_activity/${data.id}`
    const made = updateOf(draftOf((await call<MarketingActivityDetail>(path)).data))
    expect(await call(path, made, 'PUT')).toMatchObject({ code: 1 })
    if (template.id !== 90) continue
    made.rule.market_price = '7'
    expect(await call(path, made, 'PUT')).toMatchObject({ msg: '模板锁定的字段不能修改' })
  }
})
