import { categoryId } from '../catalogue/catalogueSeed'
import { startOfDay } from '../days'
import { cardOffer, countSale, rechargeTiersIn } from '../marketing/sales'
import type { State } from '../state'
import { addCard } from './cards'
import { type CouponRecord, giveCoupon } from './coupons'
import { blankMember, memberNo, type MemberRecord } from './members'
import { credit } from './recharges'

const day = 86_400

const surnames = '王 李 张 刘 陈 杨 赵 黄 周 吴 徐 孙 胡 朱 高 林 何 郭 马 罗 梁 宋 郑 谢 韩 唐 冯 于 董 萧 欧阳'.split(
  ' ',
)
const givenNames =
  '若溪 明轩 雅婷 子涵 建平 秀英 思远 欣怡 浩然 梦瑶 志强 晓彤 佳琪 俊杰 雨桐 海燕 文博 静 伟 丽娜 国栋 诗涵 天宇 婉清 立新 慧 一诺 嘉怡 振华'.split(
    ' ',
  )

const levels = [
  { level_name: '普通会员', level_code: 'NORMAL', discount_percent: 100, growth: 0, is_default: 1 },
  { level_name: '银卡会员', level_code: 'SILVER', discount_percent: 95, growth: 500, is_default: 0 },
  { level_name: '金卡会员', level_code: 'GOLD', discount_percent: 88, growth: 2000, is_default: 0 },
  { level_name: '钻石会员', level_code: 'DIAMOND', discount_percent: 80, growth: 8000, is_default: 0 },
]
/** The levels of ten members, repeated for all. */
const levelOfTen = [0, 0, 1, 0, 2, 0, 0, 1, 0, 3]

type Value = Pick<CouponRecord, 'coupon_type' | 'coupon_value' | 'threshold_amount'>
const off = (coupon_value: string, threshold_amount = '0.00'): Value => ({
  coupon_type: 'REDUCE',
  coupon_value,
  threshold_amount,
})
const coupons: { name: string; value: Value; categories?: string[]; status?: string }[] = [
  { name: '满百立减券', value: off('15.00', '100.00') },
  { name: '会员日 85 折券', value: { coupon_type: 'PERCENT', coupon_value: '85', threshold_amount: '0.00' } },
  {
    name: '外套换季一口价',
    value: { coupon_type: 'FIXED_PRICE', coupon_value: '99.00', threshold_amount: '150.00' },
    categories: ['外套'],
  },
  { name: '鞋靴体验券', value: off('10.00'), categories: ['鞋靴'] },
  { name: '新春满减券', value: off('30.00', '200.00'), status: 'PAUSED' },
]

export function seedMembers(state: State): void {
  state.memberLevels = []
  state.members = []
  state.balanceLogs = []
  state.recharges = []
  state.coupons = []
  state.memberCoupons = []
  state.cards = []
  seedSite(state, 101, [11], 60)
  seedSite(state, 102, [21, 22, 23], 200)
}

/** Adds a site's members with levels, balances, coupons and cards. A few have no name or level, or are disabled. */
function seedSite(state: State, siteId: number, stores: number[], count: number): void {
  const now = Math.floor(Date.now() / 1000)
  const categories = state.catalogues.get(siteId)?.categories ?? []
  const firstId = siteId * 10 + 1

  state.memberLevels.push(
    ...levels.map((level, at) => ({
      site_id: siteId,
      level_id: firstId + at,
      remark: '',
      status: 1,
      sort: at + 1,
      level_benefits: {},
      level_gifts: {},
      ...level,
    })),
  )
  state.coupons.push(
    ...coupons.map(({ name, value, categories: names = [], status = 'ACTIVE' }, at) => ({
      id: firstId + at,
      site_id: siteId,
      coupon_name: name,
      status,
      stores: [],
      ...value,
      categories: names.map(name => categoryId(categories, name)),
    })),
  )

  const offers = state.activities
    .filter(({ site_id, activity_type }) => site_id === siteId && activity_type === 'TIMES_CARD')
    .map(activity => cardOffer(state, activity))

  for (let at = 1; at <= count; at++) {
    const member_id = siteId * 1000 + at
    const member: MemberRecord = {
      ...blankMember,
      site_id: siteId,
      member_id,
      member_no: memberNo(member_id),
      nickname: at % 37 ? pick(surnames, at * 7) + pick(givenNames, at * 5) : '',
      mobile: `1${pick(['38', '39', '50', '77', '86'], at)}0000${String(at * 41).padStart(4, '0')}`,
      sex: at % 3,
      birthday: at % 4 ? `${1958 + (at % 47)}-${twoDigits(1 + (at % 12))}-${twoDigits(1 + (at % 28))}` : '',
      member_level: at % 41 ? firstId + pick(levelOfTen, at) : 0,
      point: (count - at) * 11,
      status: at % 53 ? 1 : 0,
      register_store_id: pick(stores, at),
      create_time: startOfDay(now) - (count - at + 1) * 2 * day + (9 + (at % 11)) * 3600,
      laundry_remark: at % 11 ? '' : '衬衫领口易黄，请重点处理',
    }
    state.members.push(member)
    seedRecharges(state, member, at)
    // Every second member gets two coupons, one of them expired, and every third one a card.
    if (at % 2) giveCoupon(state, member_id, firstId + (at % 4), now - 20 * day)
    if (at % 2) giveCoupon(state, member_id, firstId + ((at + 1) % 4), now - 70 * day)
    if (at % 3 === 0) {
      const sale = { purchase_quantity: 1, pay_type: 'WECHAT' as const, store_name: storeName(state, member) }
      addCard(state, member, pick(offers, at / 3), sale, Math.max(member.create_time, now - 30 * day))
    }
  }
}

/** Adds up to three recharges, some by a tier with its gift and some of another amount. */
function seedRecharges(state: State, member: MemberRecord, at: number): void {
  const tiers = rechargeTiersIn(state, member.register_store_id)
  for (let next = 0; next < at % 4; next++) {
    const time = member.create_time + (next * 50 * day + 1800)
    if (time > Date.now() / 1000) return
    const tier = tiers[(at + next) % 4]
    if (tier) countSale(state, tier.activity_id, 1)
    credit(
      state,
      member,
      {
        amount: tier?.recharge_amount ?? '300.00',
        gift: tier?.gift_balance,
        pay_type: pick(['WECHAT', 'CASH', 'ALIPAY'], at + next),
        transaction_no: (at + next) % 3 === 1 ? '' : `42000${member.member_id}${next}`,
        remark: '',
        store_name: storeName(state, member),
      },
      time,
    )
  }
}

const storeName = (state: State, { register_store_id }: MemberRecord) =>
  state.stores.find(({ id }) => id === register_store_id)?.store_name ?? ''
const twoDigits = (value: number) => String(value).padStart(2, '0')
const pick = <T>(values: T[], at: number) => values[at % values.length] as T
