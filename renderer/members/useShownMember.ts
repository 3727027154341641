import { ElMessage } from 'element-plus'
import { shallowRef, watch } from 'vue'
import type { Member } from '../api/members'
import { errorText } from '../common/values/errorText'
import { useLatest } from '../common/useLatest'
import type { usePagedList } from '../common/lists/usePagedList'
import { isNamedBy } from './isNamedBy'

interface ShownMemberOptions {
  list: ReturnType<typeof usePagedList<Member, { keyword: string }>>
  readMember: (id: number) => Promise<Member>
  /** Shows what was read of the member, here and in the list. */
  put: (id: number, member: Member) => void
  mayRead: () => boolean
  /** Called when another member is shown. */
  switched: () => void
}

/** The member whose record is shown: chosen by the clerk, named by the address, or found in the list. */
export function useShownMember({ list, readMember, put, mayRead, switched }: ShownMemberOptions) {
  const selected = shallowRef<Member>()
  /** Whether an answer is awaited that decides who is shown next. It doesn't if the clerk chooses a member first. */
  let isAwaited = false
  const { latest, drop } = useLatest()

  const isSelected = ({ member_id }: Member) => member_id === selected.value?.member_id

  function show(member: Member | undefined): void {
    drop()
    selected.value = member
    switched()
  }

  /** Called when the list begins to load. A member who is still being read won't be shown in place of its answer. */
  function awaitList(): void {
    isAwaited = true
    drop()
  }
  watch(
    () => list.answered,
    answer => answer && follow(answer.data),
    { flush: 'sync' },
  )
  watch(
    () => list.failure,
    failure => failure && decide(undefined),
    { flush: 'sync' },
  )

  /** The filters of the newest answer. */
  let answeredFilters = list.applied

  /**
   * Keeps the shown member if the new page has them, or else shows its first one. After a search for digits, only
   * members who can be meant by them count. If there is none, nobody is shown: the next recharge would go to a stranger
   * who has these digits elsewhere.
   */
  function follow(rows: Member[]): void {
    const isSearch = list.applied !== answeredFilters
    answeredFilters = list.applied
    const named = rows.filter(member => isNamedBy(list.applied?.keyword ?? '', member))
    const same = (isSearch ? named : rows).find(isSelected)
    if (same) selected.value = same
    decide(same ?? named[0])
  }

  function decide(next: Member | undefined): void {
    if (isAwaited && next?.member_id !== selected.value?.member_id) show(next)
    isAwaited = false
  }

  async function select(member: Member): Promise<void> {
    isAwaited = false
    show(member)
    if (mayRead()) await readShown(member.member_id, fresh => put(fresh.member_id, fresh))
  }

  async function readShown(id: number, use: (member: Member) => void): Promise<void> {
    try {
      const member = await latest(() => readMember(id))
      if (member) use(member)
    } catch (error) {
      ElMessage.error(errorText(error, '会员详情加载失败'))
    }
  }

  /** Loads the list, and shows the member whom the address names; 0: none. */
  async function begin(memberId: number): Promise<void> {
    void list.load(1)
    if (!mayRead() || !(memberId > 0)) return
    // Until they have been read, nobody is shown: the next recharge would go to the first member of the list.
    isAwaited = false
    await readShown(memberId, show)
  }

  return { selected, awaitList, select, begin }
}
