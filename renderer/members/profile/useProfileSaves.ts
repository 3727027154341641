import { ElMessage } from 'element-plus'
import { reactive, toRef } from 'vue'
import { issueMemberCoupon } from '../../api/coupons'
import {
  getMemberInfo,
  getMemberPage,
  quickAddMember,
  updateMember,
  updateMemberRemark,
  type Member,
  type MemberProfile,
  type NewMember,
} from '../../api/members'
import { actOrFind, carryOut } from '../../common/carryOut'
import { errorText } from '../../common/errorText'
import { isRefusal } from '../../core/client'
import type { Members } from '../useMembers'

/**
 * What is saved from dialogs that may be closed meanwhile: it is told all the same, and the next opening waits for it,
 * so that two saves don't overtake each other.
 */
export function useProfileSaves(members: Members) {
  const saving = reactive({ profile: false, memberOrRemark: false, coupon: false })

  async function add(member: NewMember): Promise<boolean> {
    const isAdded = await carryOut({
      act: () =>
        actOrFind(
          () => quickAddMember(member),
          async () => {
            const { data } = await getMemberPage({ page: 1, limit: 15, keyword: member.mobile })
            return data.find(({ mobile, nickname }) => mobile === member.mobile && nickname === member.nickname)
          },
        ),
      failure: '新增会员失败',
      busy: toRef(saving, 'memberOrRemark'),
    })
    if (isAdded) void members.resetFilters().then(() => ElMessage.success('会员已新增'))
    return isAdded
  }

  const edit = ({ member_id }: Member, profile: MemberProfile) =>
    carryOut({
      act: async () => {
        const saved = await actOrFind(
          () => updateMember(member_id, profile),
          async () => {
            const found = await getMemberInfo(member_id)
            return isSame(found, profile) ? found : undefined
          },
        )
        members.changed(member_id, saved)
      },
      done: '会员资料已保存',
      failure: '会员资料保存失败',
      busy: toRef(saving, 'profile'),
    })

  const editRemark = ({ member_id }: Member, remark: string) =>
    carryOut({
      act: async () => {
        await actOrFind(
          () => updateMemberRemark(member_id, remark),
          async () => (((await getMemberInfo(member_id)).laundry_remark || '') === remark ? null : undefined),
        )
        members.changed(member_id, { laundry_remark: remark })
      },
      done: '洗护备注已保存',
      failure: '保存失败',
      busy: toRef(saving, 'memberOrRemark'),
    })

  /** Without an answer the tab says whether the coupon is there; the number keeps another try from giving a second. */
  async function issueCoupon({ member_id }: Member, couponId: number, requestId: string): Promise<boolean> {
    let done = ''
    return carryOut({
      act: async () => {
        await issueMemberCoupon(couponId, member_id, requestId).catch(error => {
          if (isRefusal(error)) throw error
          throw new Error(`${errorText(error, '发券失败')}；优惠券可能已发放，在本窗口重试不会重复发放`)
        })
        done = '优惠券已发放'
      },
      failure: '发券失败',
      busy: toRef(saving, 'coupon'),
      reload: () => void members.showTab(member_id, '优惠券').then(() => done && ElMessage.success(done)),
    })
  }

  return reactive({ saving, add, edit, editRemark, issueCoupon })
}

/** The back-end may leave out what is empty. */
const isSame = (member: Member, { remark, ...profile }: MemberProfile) =>
  (member.laundry_remark || '') === remark &&
  Object.entries(profile).every(([field, value]) => (member[field as keyof typeof profile] || '') === (value || ''))

export type ProfileSaves = ReturnType<typeof useProfileSaves>
