import type { Member, MemberProfile } from '../../api/members'

/** The fields of a member that can be edited. The back-end may leave out those that are empty. */
export const profileOf = (member: Member): MemberProfile => ({
  nickname: member.nickname || '',
  mobile: member.mobile || '',
  member_level: member.member_level || 0,
  sex: member.sex || 0,
  birthday: member.birthday || '',
  status: member.status,
  remark: member.laundry_remark || '',
})
