import { getMemberPage, type NewMember, quickAddMember } from '../../api/members'
import { sureWrite } from '../../common/sureWrite'

/** For one dialog. When no answer comes, the member is looked for by the number, which nobody else of the site has. */
export function memberMaker() {
  const write = sureWrite()
  return (member: NewMember) =>
    write(
      () => quickAddMember(member),
      async () => {
        const { data } = await getMemberPage({ page: 1, limit: 15, keyword: member.mobile })
        return data.find(({ mobile, nickname }) => mobile === member.mobile && nickname === member.nickname)
      },
    )
}
