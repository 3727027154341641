import { getMemberPage, type NewMember, quickAddMember } from '../../api/members'
import { findRow } from '../../common/lists/allRows'
import { repeatableWrite } from '../../common/deeds/actOrFind'

/**
 * Makes the function with which one dialog adds a member. If no answer comes, the member is looked for by the mobile
 * number. It is unique in the site, so whoever has this number and name is the customer, and there can't be a twin.
 */
export function memberMaker() {
  const write = repeatableWrite()
  return (typed: NewMember) => {
    const find = () =>
      findRow(
        page => getMemberPage({ ...page, keyword: typed.mobile }),
        ({ mobile, nickname }) => mobile === typed.mobile && nickname === typed.nickname,
      )
    return write(() => quickAddMember(typed), find, typed)
  }
}
