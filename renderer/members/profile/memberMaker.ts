import { getMemberPage, type NewMember, quickAddMember } from '../../api/members'
import { findRow } from '../../common/lists/allRows'
import { isAsTyped } from '../../common/deeds/isAsTyped'
import { repeatableWrite } from '../../common/deeds/actOrFind'

/**
 * Makes the function with which one dialog adds a member. If no answer comes, the member is looked for by the mobile
 * number, which is unique in the site. A member who had this number before the first try isn't the new one, whatever
 * their name is.
 */
export function memberMaker() {
  const write = repeatableWrite()
  const wasTaken = new Map<string, boolean>()

  return async (typed: NewMember) => {
    const { mobile, nickname, remark } = typed
    const find = () =>
      findRow(
        page => getMemberPage({ ...page, keyword: mobile }),
        member => member.mobile === mobile,
      )
    if (!wasTaken.has(mobile)) wasTaken.set(mobile, (await find()) !== undefined)

    async function findNew() {
      const member = wasTaken.get(mobile) ? undefined : await find()
      if (!member) return
      // A member who is added without a level gets the site's own choice, so any level will do then.
      const { member_level = 0, laundry_remark } = member
      const asked = { nickname, member_level: typed.member_level || member_level, remark }
      return isAsTyped(asked, { ...member, remark: laundry_remark }) ? member : undefined
    }
    return write(() => quickAddMember(typed), findNew, typed)
  }
}
