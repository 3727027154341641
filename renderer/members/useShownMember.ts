import { until } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { shallowRef, watch } from 'vue'
import type { Member } from '../api/members'
import { errorText } from '../common/values/errorText'
import { useLatest } from '../common/useLatest'
import type { usePagedList } from '../common/lists/usePagedList'
import type { PageResult } from '../core/client'
import { isNamedBy } from './isNamedBy'

/** Exists while an answer is awaited that decides who is shown next. It ends if the clerk chooses a member first. */
interface Quest {
  /** The member who is looked for, if only one can be meant. */
  memberId?: number
}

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
  const quest = shallowRef<Quest>()
  const { latest, drop } = useLatest()

  const isSelected = ({ member_id }: Member) => member_id === selected.value?.member_id

  function show(member: Member | undefined): void {
    drop()
    selected.value = member
    switched()
  }

  /** Called when the list begins to load. */
  const awaitList = () => void (quest.value = {})
  watch(
    () => list.answered,
    answer => answer && follow(answer),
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
  function follow({ data: rows, total }: PageResult<Member>): void {
    // While nobody is shown, another page or level shows no stranger either.
    const isSearch = list.applied !== answeredFilters || !selected.value
    const sought = (isSearch && list.applied?.keyword) || ''
    answeredFilters = list.applied
    const ending = rows.filter(({ mobile }) => sought && mobile?.endsWith(sought))
    // The same digits in a name count only if no number ends so.
    const candidates = ending.length ? ending : rows.filter(member => isNamedBy(sought, member))
    const same = candidates.find(isSelected)
    if (same) selected.value = same
    // With further pages, others may be meant as well.
    decide(same ?? candidates[0], Boolean(sought) && candidates.length === 1 && total <= rows.length)
  }

  function decide(next: Member | undefined, isFound = false): void {
    if (!quest.value) return
    if (next?.member_id !== selected.value?.member_id) show(next)
    // The member whom the address names is still to be read, so the quest goes on.
    if (quest.value.memberId) return
    // `whoIsMeant` still holds the quest, and learns from it who was found.
    if (isFound) quest.value.memberId = next?.member_id
    quest.value = undefined
  }

  /**
   * The member for whom a button was pressed. If the list is still loading, its answer is awaited. There is none if it
   * then shows somebody whom the clerk hasn't named, or if the next search has begun meanwhile.
   */
  async function whoIsMeant(): Promise<Member | undefined> {
    const [before, awaited] = [selected.value, quest.value]
    if (awaited) await until(quest).not.toBe(awaited)
    if (quest.value) return undefined
    return [before?.member_id, awaited?.memberId].includes(selected.value?.member_id) ? selected.value : undefined
  }

  async function select(member: Member): Promise<void> {
    quest.value = undefined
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

  /** Loads the list and shows the member whom the address names; 0: none. */
  async function begin(memberId: number): Promise<void> {
    const loading = list.load(1)
    if (!mayRead() || !(memberId > 0)) return loading
    const named: Quest = (quest.value = { memberId })
    await loading
    if (quest.value !== named) return
    const row = list.rows.find(({ member_id }) => member_id === memberId)
    if (row) return select(row)
    await readShown(memberId, member => quest.value === named && show(member))
    if (quest.value === named) quest.value = undefined
  }

  return { selected, awaitList, whoIsMeant, select, begin }
}
