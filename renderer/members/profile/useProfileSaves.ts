import { ElMessage } from 'element-plus'
import { reactive, toRef } from 'vue'
import { issueMemberCoupon } from '../../api/coupons'
import { getMemberInfo, updateMember, updateMemberRemark, type Member, type MemberProfile } from '../../api/members'
import { carryOut } from '../../common/deeds/carryOut'
import { requestNumber } from '../../common/deeds/requestNumber'
import type { Members } from '../useMembers'
import { memberLine } from '../memberTexts'

/**
 * Saves for dialogs that can be closed before the answer comes. The clerk is told how it ended all the same, and the
 * next opening waits for it, so that two saves don't overtake each other.
 */
export function useProfileSaves(members: Members) {
  const saving = reactive({ profile: false, newMemberOrRemark: false, coupon: false })

  async function add(nickname: string, make: () => Promise<Member>, isLeft: () => boolean): Promise<boolean> {
    const isAdded = await carryOut({
      act: make,
      failure: '新增会员失败',
      name: `新增会员“${nickname}”`,
      busy: toRef(saving, 'newMemberOrRemark'),
    })
    // A clerk who has closed the dialog is with the next customer by now. They keep the filters, and the text says who
    // was added: the next one's form may be open.
    const [reload, whose] = isLeft() ? [members.list.refresh, `${nickname}：`] : [members.resetFilters, '']
    if (isAdded) void reload().then(() => ElMessage.success(`${whose}会员已新增`))
    return isAdded
  }

  const edit = (member: Member, profile: MemberProfile) =>
    carryOut({
      act: async () => {
        const { member_id } = member
        const save = () => updateMember(member_id, profile)
        members.changed(member_id, await members.read(save, () => getMemberInfo(member_id)))
      },
      done: '会员资料已保存',
      failure: '会员资料保存失败',
      name: `保存“${memberLine(member)}”的资料`,
      busy: toRef(saving, 'profile'),
    })

  const editRemark = (member: Member, remark: string) =>
    carryOut({
      act: async () => {
        await updateMemberRemark(member.member_id, remark)
        members.changed(member.member_id, { laundry_remark: remark })
      },
      done: '洗护备注已保存',
      failure: '保存失败',
      name: `保存“${memberLine(member)}”的洗护备注`,
      busy: toRef(saving, 'newMemberOrRemark'),
    })

  /** Without an answer the coupons, which are read again, tell whether it was given. */
  async function issueCoupon(member: Member, couponId: number): Promise<boolean> {
    let isIssued = false
    return carryOut({
      act: async () => {
        await issueMemberCoupon(couponId, member.member_id, requestNumber())
        isIssued = true
      },
      failure: '发券失败',
      name: `给“${memberLine(member)}”发券`,
      advice: '；优惠券可能已发放，请核对优惠券列表后重试',
      busy: toRef(saving, 'coupon'),
      reload: () => void members.showTab(member, '优惠券', isIssued ? '优惠券已发放' : ''),
    })
  }

  return reactive({ saving, add, edit, editRemark, issueCoupon })
}

export type ProfileSaves = ReturnType<typeof useProfileSaves>
