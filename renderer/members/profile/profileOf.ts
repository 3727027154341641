import type { Member, MemberProfile } from '../../api/members'

/** What can be edited of a member; the back-end may leave out what is empty. */
export const profileOf = (member: Member): MemberProfile => ({
  nickname: member.nickname || '',
  mobile: member.mobile || '',
  member_level: member.member_level || 0,
  sex: member.sex || 0,
  birthday: member.birthday || '',
  status: member.status,
  remark: member.laundry_remark || '',
})
