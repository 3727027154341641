import type { Member } from '../../api/members'
import { formatMemberDiscount } from '../../common/values/discountText'

export const customerName = ({ nickname }: Member) => nickname || '未设置姓名'

export const memberLevelDiscountLabel = (member: Member) =>
  `${member.member_level_name || '普通会员'}（${formatMemberDiscount(member.member_discount_percent)}）`

export const memberOptionLabel = (member: Member) =>
  [customerName(member), member.mobile, memberLevelDiscountLabel(member)].join(' · ')
