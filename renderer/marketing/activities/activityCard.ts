import type {
  ActivityStatus,
  MarketingActivity,
  MarketingActivityDetail,
  MarketingActivityOptions,
} from '../../api/marketing'
import { dateOnly } from '../../common/values/time'
import { resolveImageUrl } from '../../core/resolveImageUrl'
import { mobilePagesBaseUrl } from '../../core/settings'
import openingImage from '../opening.svg?inline'
import { type ActivityAction, actionsOf, activityTypeLabels } from '../vocabulary'

export interface ActivityCard {
  id: number
  name: string
  description: string
  status: ActivityStatus
  statusLabel: string
  typeLabel: string
  code: string
  soldQuantity: number
  image: string
  /** Empty: it has neither beginning nor end. */
  schedule: string
  actions: ActivityAction[]
}

type TypeNames = MarketingActivityOptions['activity_types']

export const activityTypeName = (type: string, names: TypeNames = {}): string =>
  new Map(Object.entries({ ...activityTypeLabels, ...names })).get(type) ?? type

export const activityToCard = (activity: MarketingActivity, names?: TypeNames): ActivityCard => ({
  id: activity.id,
  name: activity.activity_name,
  description: activity.summary || '暂无活动摘要',
  status: activity.status,
  statusLabel: activity.status_name || activity.status,
  typeLabel: activityTypeName(activity.activity_type, names),
  code: activity.activity_code,
  soldQuantity: Number(activity.sold_quantity) || 0,
  image: resolveImageUrl(activity.cover_image, openingImage),
  schedule: formatActivitySchedule(activity),
  actions: actionsOf(activity.status),
})

export function formatActivitySchedule({
  start_time,
  end_time,
}: Pick<MarketingActivity, 'start_time' | 'end_time'>): string {
  const day = (time: number | null) => (time ? dateOnly(time) : '不限')
  return start_time || end_time ? `${day(start_time)} 至 ${day(end_time)}` : ''
}

/** Address of the activity's page for customers of a store; empty if that store doesn't sell the activity. */
export function activityQrUrl(
  activity: MarketingActivityDetail,
  { siteId, currentStoreId }: { siteId: number; currentStoreId: number },
  base = mobilePagesBaseUrl(),
): string {
  if (siteId <= 0 || currentStoreId <= 0) return ''
  if (activity.sale_store_scope_type === 'SPECIFIED_STORES') {
    const stores = activity.scopes?.find(one => one.scope_scene === 'SALE' && one.resource_type === 'STORE')
    if (!stores?.resource_ids.some(id => Number(id) === currentStoreId)) return ''
  }
  const page = `${base}/wap/${siteId}/addon/laundry/pages/customer/activity-detail`
  return `${page}?id=${activity.id}&store_id=${currentStoreId}`
}

/** Colour of the badge for each state; an unknown state has none. */
export const statusTones = new Map<string, string>([
  ['DRAFT', 'violet'],
  ['SCHEDULED', 'attention'],
  ['ACTIVE', 'good'],
  ['PAUSED', 'danger'],
  ['CANCELLED', 'danger'],
  ['ENDED', 'quiet'],
])
