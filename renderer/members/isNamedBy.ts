import type { Member } from '../api/members'

/**
 * Whether a member whom a search has found can be the one meant. Typed digits are the end of a mobile number, a whole
 * member number, or part of a name. A customer who names their last four digits and is no member mustn't become the
 * stranger who has them elsewhere.
 */
export const isNamedBy = (typed: string, { mobile, member_no, nickname }: Member) =>
  !/^\d+$/.test(typed) ||
  mobile?.endsWith(typed) ||
  member_no?.replace(/^\D+/, '') === typed ||
  nickname?.includes(typed)
