import type { Member } from '../api/members'
import { forget, remind } from '../common/reminders/remind'
import { memberLine } from './memberTexts'

/**
 * Only what was done is said. The reason why the balance couldn't be read might be taken for the deed's own failure.
 */
export const oldBalance = {
  afterRecharge: '充值已到账，会员余额刷新失败，请重新选择会员',
  afterAdjustment: '余额已调整，会员余额刷新失败，请重新选择会员',
  afterDoubt: '会员余额刷新失败，登记可能已入账，请重新选择会员核对',
}

const balanceOf = (memberId: number) => `会员余额 ${memberId}`

/** Money has moved, or may have, and the screen still shows the balance from before. Said until the member is read again. */
export const remindOfOldBalance = (member: Member, what: string) =>
  void remind(`${memberLine(member)}：${what}`, 'warning', balanceOf(member.member_id))

export const balanceIsRead = ({ member_id }: Member) => forget(balanceOf(member_id))
