import {
  Calendar,
  CircleCheck,
  Clock,
  Coin,
  Discount,
  Document,
  Grid,
  Money,
  Present,
  Remove,
  Star,
  User,
  VideoPlay,
  Wallet,
} from '@element-plus/icons-vue'
import type { Component } from 'vue'
import type { ActivityStatus, ActivityType, LifecycleAction } from '../api/marketing'

/** A row of the lists beside the cards; "all" hides nothing. */
export interface FilterRow<Key extends string> {
  key: Key | 'all'
  label: string
  icon: Component
}

export type MarketingTab = 'templates' | 'mine' | 'promotion'
export const marketingTabs: { key: MarketingTab; label: string; permission: string }[] = [
  { key: 'templates', label: '活动模板', permission: 'laundry_marketing_catalog' },
  { key: 'mine', label: '我的活动', permission: 'laundry_marketing_activity_list' },
  { key: 'promotion', label: '推广中心', permission: 'laundry_promoter_overview' },
]

/** Names for activity types, used where the back-end sends none. */
export const activityTypeLabels: Record<ActivityType, string> = {
  DIRECT_DISCOUNT: '直接折扣',
  FULL_REDUCTION: '满减活动',
  PAID_SINGLE: '付费单次',
  TIMES_CARD: '次卡活动',
  COUPON: '优惠券',
  RECHARGE: '充值活动',
  POINT_EXCHANGE: '积分兑换',
}

const typeIcons: Record<ActivityType, Component> = {
  DIRECT_DISCOUNT: Discount,
  FULL_REDUCTION: Money,
  PAID_SINGLE: Present,
  TIMES_CARD: Calendar,
  COUPON: Star,
  RECHARGE: Wallet,
  POINT_EXCHANGE: Coin,
}

const types = Object.keys(activityTypeLabels) as ActivityType[]
export const categories: FilterRow<ActivityType>[] = [
  { key: 'all', label: '全部分类', icon: Grid },
  ...types.map(key => ({ key, label: activityTypeLabels[key], icon: typeIcons[key] })),
]

export const activityStatuses: FilterRow<ActivityStatus>[] = [
  { key: 'all', label: '全部活动', icon: Grid },
  { key: 'ACTIVE', label: '进行中', icon: VideoPlay },
  { key: 'SCHEDULED', label: '待开始', icon: Clock },
  { key: 'PAUSED', label: '已暂停', icon: Remove },
  { key: 'ENDED', label: '已结束', icon: CircleCheck },
  { key: 'DRAFT', label: '草稿箱', icon: Document },
  { key: 'CANCELLED', label: '已取消', icon: Remove },
]

/** The back-end tells only of registered businesses yet. */
export type PromotionStatus = 'registered' | 'trial' | 'activated' | 'unsettled' | 'withdrawn'
export const promotionStatuses: FilterRow<PromotionStatus>[] = [
  { key: 'all', label: '全部推广', icon: Grid },
  { key: 'registered', label: '已注册', icon: User },
  { key: 'trial', label: '试用中', icon: Clock },
  { key: 'activated', label: '已开通', icon: CircleCheck },
  { key: 'unsettled', label: '待结算', icon: Coin },
  { key: 'withdrawn', label: '已提现', icon: Wallet },
]

export type ActivityAction = 'edit' | 'preview' | LifecycleAction

/** What the user can do with an activity. An action needs all of its permissions. */
export const activityActions: Record<ActivityAction, { label: string; permissions: string[] }> = {
  edit: { label: '编辑', permissions: ['laundry_marketing_activity_edit', 'laundry_marketing_activity_info'] },
  preview: { label: '预览', permissions: ['laundry_marketing_activity_info'] },
  publish: { label: '发布', permissions: ['laundry_marketing_activity_publish'] },
  pause: { label: '暂停', permissions: ['laundry_marketing_activity_pause'] },
  resume: { label: '恢复', permissions: ['laundry_marketing_activity_resume'] },
  end: { label: '结束', permissions: ['laundry_marketing_activity_end'] },
  cancel: { label: '取消', permissions: ['laundry_marketing_activity_cancel'] },
}

const actionsByStatus = new Map<string, ActivityAction[]>([
  ['DRAFT', ['edit', 'preview', 'publish', 'cancel']],
  ['SCHEDULED', ['edit', 'preview', 'pause', 'cancel']],
  ['ACTIVE', ['preview', 'pause', 'end']],
  ['PAUSED', ['edit', 'preview', 'resume', 'end']],
])
export const actionsOf = (status: string): ActivityAction[] => actionsByStatus.get(status) ?? ['preview']
