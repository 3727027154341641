import type { Member } from '../api/members'
import { forget, remind } from '../common/reminders/remind'
import { memberLine } from './memberTexts'

/**
 * What the clerk reads when the balance couldn't be read after money has moved. It doesn't say why: the reason might be
 * taken for a failure of the recharge or the adjustment itself.
 */
export const oldBalance = {
  afterRecharge: '充值已到账，会员余额刷新失败，请重新选择会员',
  afterAdjustment: '余额已调整，会员余额刷新失败，请重新选择会员',
  afterDoubt: '会员余额刷新失败，登记可能已入账，请重新选择会员核对',
}

const balanceOf = (memberId: number) => `会员余额 ${memberId}`

/** Reminds the clerk, until the balance is read again, that the one on the screen is from before money has moved. */
export const remindOfOldBalance = (member: Member, what: string) =>
  void remind(`${memberLine(member)}：${what}`, { about: balanceOf(member.member_id) })

export const balanceIsRead = ({ member_id }: Member) => forget(balanceOf(member_id))
