import type { ActivityFields, ActivityRule, ActivityScope } from '../../../renderer/api/marketing'
import { categoryId } from '../catalogue/catalogueSeed'
import { garmentPicture, type PictureKind } from '../photos/garmentPictures'
import type { State } from '../state'
import type { ActivityRecord } from './activities'

const day = 86_400

const blankRule: ActivityRule = {
  market_price: '0.00',
  purchase_price: '0.00',
  discount_type: 'PERCENT',
  discount_value: '0.0000',
  threshold_amount: '0.00',
  max_discount_amount: null,
  benefit_quantity: 0,
  consume_quantity_per_item: 1,
  valid_type: 'ACTIVITY_PERIOD',
  valid_days: 0,
  valid_start_time: null,
  valid_end_time: null,
  allow_top_up: 1,
  include_extra: 0,
  config_json: {},
}

type Seed = Pick<ActivityFields, 'activity_type' | 'activity_name'> &
  Partial<Omit<ActivityRecord, 'rule'>> & { picture?: PictureKind; rule?: Partial<ActivityRule> }

export function seedActivities(state: State): void {
  state.activities = []
  for (const site of [101, 102]) {
    for (const { picture, rule, ...seed } of [...onSale(state, site), ...(site === 102 ? others(site) : [])]) {
      const id = state.activities.length + 1
      state.activities.push({
        id,
        site_id: site,
        activity_code: `HD${String(id).padStart(6, '0')}`,
        stage: 'PUBLISHED',
        sold_quantity: 0,
        cover_image: picture ? garmentPicture(picture, id) : '',
        summary: '',
        content: '',
        sale_store_scope_type: 'ALL_STORES',
        redeem_store_scope_type: 'ALL_STORES',
        start_time: null,
        end_time: null,
        total_stock: null,
        per_member_limit: 0,
        per_order_limit: 5,
        allow_member_discount: 0,
        allow_coupon: 0,
        sort: 0,
        scopes: [],
        recharge_tiers: [],
        template_snapshot: null,
        ...seed,
        rule: { ...blankRule, ...rule },
      })
    }
  }
}

/** What the counter sells from the start: three cards, and recharge tiers for members. */
function onSale(state: State, site: number): Seed[] {
  const categories = state.catalogues.get(site)?.categories ?? []
  const uses = (table: Record<string, number>) => ({
    category_uses: Object.fromEntries(
      Object.entries(table).map(([name, uses]) => [categoryId(categories, name), uses]),
    ),
  })
  const tiers = [
    ['200.00', '10.00'],
    ['500.00', '50.00'],
    ['1000.00', '150.00'],
  ]
  return [
    {
      activity_type: 'TIMES_CARD',
      activity_name: '衬衫十次卡',
      summary: '十件衬衫，洗净熨平。',
      picture: 'shirt',
      rule: {
        benefit_quantity: 10,
        market_price: '150.00',
        purchase_price: '99.00',
        valid_type: 'AFTER_RECEIVE',
        valid_days: 365,
        config_json: uses({ 衬衫: 1 }),
      },
    },
    {
      activity_type: 'TIMES_CARD',
      activity_name: '四季洗护卡',
      summary: '一家人一年四季的衣物。',
      picture: 'jacket',
      rule: {
        benefit_quantity: 30,
        market_price: '450.00',
        purchase_price: '297.00',
        allow_top_up: 0,
        config_json: uses({ 上衣: 1, 下装: 1, 外套: 2, 裙装礼服: 2, 大衣: 4, 羽绒棉服: 4 }),
      },
    },
    {
      activity_type: 'TIMES_CARD',
      activity_name: '冬衣尊享卡',
      summary: '大衣与羽绒服，含附加服务。',
      picture: 'puffer',
      rule: {
        benefit_quantity: 5,
        market_price: '340.00',
        purchase_price: '240.00',
        valid_type: 'AFTER_RECEIVE',
        valid_days: 180,
        include_extra: 1,
        config_json: uses({ 大衣: 1, 羽绒棉服: 1 }),
      },
    },
    {
      activity_type: 'RECHARGE',
      activity_name: '储值有礼',
      summary: '充值即送，当场到账。',
      picture: 'suit',
      recharge_tiers: tiers.map(([recharge_amount = '', gift_balance = ''], sort) => ({
        recharge_amount,
        gift_balance,
        status: 1,
        sort,
      })),
      // The store at the university takes no part.
      ...(site === 102 ? { sale_store_scope_type: 'SPECIFIED_STORES', scopes: [scope('STORE', [21, 22])] } : {}),
    },
  ]
}

const scope = (resource_type: string, resource_ids: number[]): ActivityScope => ({
  scope_scene: 'SALE',
  resource_type,
  resource_ids,
})

/** Activities of kinds and in states that the counter doesn't show. */
function others(site: number): Seed[] {
  const now = Math.floor(Date.now() / 1000)
  return [
    {
      activity_type: 'DIRECT_DISCOUNT',
      activity_name: '秋冬大衣八五折',
      summary: '大衣、羽绒服直接打折，金卡会员专享。',
      picture: 'coat',
      start_time: now - 20 * day,
      end_time: now + 40 * day,
      // A kind of restriction that the program's form doesn't offer.
      scopes: [scope('CHANNEL', [2]), scope('MEMBER_LEVEL', [site * 10 + 3])],
      rule: { discount_value: '85.0000', max_discount_amount: '50.00' },
    },
    {
      activity_type: 'FULL_REDUCTION',
      activity_name: '元旦满二百减三十',
      picture: 'sweater',
      start_time: now + 9 * day,
      end_time: now + 12 * day,
      rule: { discount_type: 'FIXED_AMOUNT', discount_value: '30.0000', threshold_amount: '200.00' },
    },
    {
      activity_type: 'PAID_SINGLE',
      activity_name: '新客体验洗护',
      summary: '9.9 元洗一件。',
      picture: 'tee',
      stage: 'PAUSED',
      sold_quantity: 214,
      rule: { benefit_quantity: 1, purchase_price: '9.90', market_price: '29.90' },
    },
    {
      activity_type: 'COUPON',
      activity_name: '老客回馈券',
      stage: 'DRAFT',
      rule: { discount_type: 'FIXED_PRICE', discount_value: '99.0000', threshold_amount: '150.00' },
    },
    {
      activity_type: 'POINT_EXCHANGE',
      activity_name: '千分换好券',
      picture: 'vest',
      start_time: now - 90 * day,
      end_time: now - 30 * day,
      sold_quantity: 38,
      rule: { config_json: { points_required: 1000, benefit_type: 'COUPON', coupon_id: site * 10 + 1 } },
    },
    {
      activity_type: 'RECHARGE',
      activity_name: '双十一充值狂欢',
      stage: 'CANCELLED',
      recharge_tiers: [{ recharge_amount: '2000.00', gift_balance: '500.00', status: 1, sort: 0 }],
    },
  ]
}
