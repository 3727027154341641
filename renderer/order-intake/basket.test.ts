import { describe, expect, test } from 'vitest'
import { basketGroups, basketItemSignature, emptyAttributeSelections, itemDetailText, type BasketItem } from './basket'
import { holdPayload, restoreItems } from './holdDraft'
import { attributeSnapshot, orderPayload, type OrderInHand } from './orderPayload'
import { card, catalogue, coupon, member, shirt, shirtAt } from './testShop'

const [express, stainRemoval] = shirt.extras
const choose = (chosen: Partial<BasketItem['attributes']>) => ({ ...emptyAttributeSelections(), ...chosen })

describe('garments of one kind', () => {
  const plain = shirtAt('10.05')

  test.each<[string, boolean, Partial<BasketItem>, Partial<BasketItem>?]>([
    ['the same service', true, {}],
    [
      'extras chosen in another order',
      true,
      { extras: [express!, stainRemoval!] },
      { extras: [stainRemoval!, express!] },
    ],
    [
      'attributes chosen in another order',
      true,
      { attributes: choose({ defect: [4, 8] }) },
      { attributes: choose({ defect: [8, 4] }) },
    ],
    [
      'another redemption of one card',
      true,
      { entitlement: card('20.00'), entitlementRedemptionKey: 'a' },
      { entitlement: card('20.00') },
    ],
    ['another remark', false, { remark: '急' }],
    ['another card', false, { entitlement: card('20.00') }, { entitlement: card('20.00', { id: 6 }) }],
    ['another price', false, { rule: { ...plain.rule, sale_price: '9.00' } }],
  ])('%s: %s', (_, same, one, other = {}) => {
    const equal = basketItemSignature({ ...plain, ...one }) === basketItemSignature({ ...shirtAt('10.05'), ...other })
    expect(equal).toBe(same)
  })

  test('share a card, in the place of the first one', () => {
    const white = { attributes: choose({ color: [2], annex: [6], material: [99] }), extras: [stainRemoval!] }
    const items = [shirtAt('10.05'), shirtAt('10.05', white), shirtAt('10.05'), shirtAt('10.05', { remark: '急' })]
    expect(basketGroups(items, catalogue.attributes)).toMatchObject([
      { indexes: [0, 2], quantity: 2, attributeSummary: '', extraSummary: '' },
      { indexes: [1], quantity: 1, attributeSummary: '白色 · 腰带', extraSummary: '去渍' },
      { indexes: [3], quantity: 1 },
    ])
  })

  test('a card’s detail repeats the level when the service names no duration', () => {
    expect(itemDetailText(plain)).toBe('普通 | 水洗 | 标准 | 3天')
    const withCard = { ...plain, duration: 0, entitlement: card('20.00') }
    expect(itemDetailText(withCard)).toBe('普通 | 水洗 | 标准 | 标准 | 权益1次')
  })
})

const order = (more: Partial<OrderInHand> = {}): OrderInHand => ({
  storeId: 3,
  member: null,
  guestName: '散客',
  guestMobile: '',
  remark: '',
  items: [],
  coupon: null,
  adjustment: null,
  ...more,
})

describe('the order as it is sent', () => {
  test('for a guest, with a garment that has every option and one that has none', () => {
    const rich = shirtAt('10.05', {
      extras: [express!, stainRemoval!],
      attributes: choose({ color: [2], material: [3], stain: [5], defect: [4], annex: [6] }),
      remark: '轻熨',
      entitlement: card('20.00'),
      entitlementRedemptionKey: 'd1b0a9a2-0000-4000-8000-000000000000',
    })
    const sent = orderPayload(
      order({ guestName: '李', guestMobile: '13900000000', items: [rich, shirtAt('10.05')] }),
      catalogue.attributes,
    )
    expect(sent).toMatchObject({ store_id: 3, member_id: 0, customer_name: '李', customer_mobile: '13900000000' })
    expect(sent).toMatchObject({ order_source: 'POS', fulfillment_type: 'STORE', member_coupon_id: 0 })
    expect(sent).not.toHaveProperty('manual_adjustment')
    expect(sent.items).toEqual([
      {
        service_item_id: 1,
        variant_id: 10,
        wash_method_id: 2,
        service_level_id: 1,
        extra_ids: [1, 2],
        color: '白色',
        material: '羊毛',
        defect_snapshot: { defect: [catalogue.attributes[3]], stain: [catalogue.attributes[4]] },
        care_snapshot: { annex: [catalogue.attributes[5]] },
        remark: '轻熨',
        entitlement_id: 5,
        entitlement_redemption_key: 'd1b0a9a2-0000-4000-8000-000000000000',
      },
      {
        service_item_id: 1,
        variant_id: 10,
        wash_method_id: 2,
        service_level_id: 1,
        extra_ids: [],
        color: '',
        material: '',
        defect_snapshot: null,
        care_snapshot: null,
        remark: '',
      },
    ])
  })

  test('for a member, with coupon and price change; a missing name is taken from the guest’s field', () => {
    const adjustment = {
      scope: 'ORDER',
      item_index: null,
      target_amount: '9.00',
      reason_code: 'ROUNDING',
      remark: '',
    } as const
    const sent = orderPayload(
      order({ member: { ...member, nickname: '' }, coupon: coupon('10.00', 31), adjustment }),
      [],
    )
    expect(sent).toMatchObject({
      member_id: 7,
      customer_name: '散客',
      customer_mobile: '13800000007',
      member_coupon_id: 31,
    })
    expect(sent.manual_adjustment).toEqual(adjustment)
  })

  test('attributes that the catalogue no longer has are not sent', () => {
    expect(attributeSnapshot(choose({ defect: [99] }), ['defect', 'stain'], catalogue.attributes)).toBeNull()
  })
})

describe('a held basket', () => {
  const held = holdPayload(
    order({
      member,
      remark: '周五取',
      items: [
        shirtAt('9.00', {
          extras: [stainRemoval!],
          attributes: choose({ color: [2], stain: [5] }),
          remark: '急',
          entitlement: card('20.00'),
        }),
      ],
    }),
    catalogue.attributes,
    2000,
  )

  test('keeps what was chosen, except for cards', () => {
    expect(held).toMatchObject({
      member_id: 7,
      customer_name: '王小明',
      estimated_amount: '20.00',
      draft: { remark: '周五取' },
    })
    expect(held.draft.items[0]).toMatchObject({
      service_name: '衬衫',
      color: '白色',
      attribute_ids: choose({ color: [2], stain: [5] }),
    })
    expect(held.draft.items[0]).not.toHaveProperty('entitlement_id')
    expect(held.draft.items[0]).not.toHaveProperty('entitlement_redemption_key')
  })

  test('comes back at the present prices', () => {
    const [item] = restoreItems(held.draft, catalogue)
    expect(item).toMatchObject({ name: '衬衫', remark: '急', entitlement: null, extras: [stainRemoval] })
    expect(item).toMatchObject({ rule: { sale_price: '10.05' }, attributes: { color: [2], stain: [5] } })
  })

  test.each([
    ['the variant is gone', { variant_id: 99 }, '挂单中“衬衫”的服务配置已变化，请重新选择衣物'],
    ['the price cell is gone', { service_level_id: 2 }, '挂单中“衬衫”的服务配置已变化，请重新选择衣物'],
    ['an extra is gone', { extra_ids: [2, 99] }, '挂单中“衬衫”的服务配置已变化，请重新选择衣物'],
    [
      'an attribute changed its type',
      { attribute_ids: { color: [3] } },
      '挂单中“衬衫”的衣物属性已变化，请重新选择衣物',
    ],
  ])('does not come back when %s', (_, changed, message) => {
    const items = held.draft.items.map(item => ({ ...item, ...changed }))
    expect(() => restoreItems({ ...held.draft, items }, catalogue)).toThrow(message)
  })
})
