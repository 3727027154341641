import { until } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { reactive, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { getMemberInfo, getMemberOptions, getMemberPage, type Member } from '../api/members'
import { errorText } from '../common/errorText'
import { useLatest } from '../common/useLatest'
import { useLoaded } from '../common/useLoaded'
import { usePagedList } from '../common/usePagedList'
import { freshReads } from './freshReads'
import { balanceIsRead, remindOfOldBalance } from './oldBalance'
import { useMemberRights } from './useMemberRights'
import { type MemberTab, useMemberTabs } from './useMemberTabs'

/** An answer says who is shown next. Whomever the clerk chooses before it is there stays. */
interface Quest {
  /** Who is looked for, where there is no doubt. */
  memberId?: number
}

/** The members, and the one whose record is shown. */
export function useMembers() {
  const { read, written } = freshReads()
  const rights = useMemberRights()
  const options = useLoaded(getMemberOptions, '门店与会员等级加载失败')
  const filters = reactive({ keyword: '', level: 0 })
  const list = usePagedList(query => read(() => getMemberPage({ ...query, member_level: filters.level })), {
    limit: 15,
    filters: () => ({ keyword: filters.keyword }),
    failure: '会员列表加载失败',
    onLoad: () => (quest.value = {}),
  })

  const selected = shallowRef<Member>()
  const tabs = useMemberTabs(rights, () => selected.value?.member_id)
  const { latest, drop } = useLatest()

  const quest = shallowRef<Quest>()
  watch(
    () => list.answered,
    answer => answer && follow(answer.data ?? []),
    { flush: 'sync' },
  )
  watch(
    () => list.failure,
    failure => failure && decide(undefined),
    { flush: 'sync' },
  )

  /** The search whose answer is there. */
  let answered = list.applied

  /** The same member, else the first of the page. The end of a number means whose it is, not who has it elsewhere. */
  function follow(rows: Member[]): void {
    rows.forEach(balanceIsRead)
    const sought = list.applied === answered ? '' : list.applied?.keyword
    answered = list.applied
    const meant = sought ? rows.filter(({ mobile }) => mobile?.endsWith(sought)) : []
    const candidates = meant.length ? meant : rows
    const same = candidates.find(isSelected)
    if (same) selected.value = same
    decide(same ?? candidates[0], Boolean(sought) && candidates.length === 1)
  }

  function decide(next: Member | undefined, isFound = false): void {
    if (!quest.value) return
    if (next?.member_id !== selected.value?.member_id) show(next)
    // Whom the address names comes after the list.
    if (quest.value.memberId) return
    if (isFound) quest.value.memberId = next?.member_id
    quest.value = undefined
  }

  /**
   * Whom a deed is for that is begun now: who was just looked for may be still to come. Nobody, if the list then shows
   * somebody whom the clerk hasn't named, or if they look for the next one meanwhile.
   */
  async function whoIsMeant(): Promise<Member | undefined> {
    const [before, awaited] = [selected.value, quest.value]
    if (awaited) await until(quest).not.toBe(awaited)
    if (quest.value) return undefined
    return [before?.member_id, awaited?.memberId].includes(selected.value?.member_id) ? selected.value : undefined
  }

  const isSelected = ({ member_id }: Member) => member_id === selected.value?.member_id

  function show(member: Member | undefined): void {
    drop()
    selected.value = member
    tabs.reset()
  }

  async function select(member: Member): Promise<void> {
    if (!rights.can('laundry_member_info')) return
    quest.value = undefined
    show(member)
    await readShown(member.member_id, fresh => (selected.value = fresh))
  }

  async function readMember(id: number): Promise<Member> {
    const member = await read(() => getMemberInfo(id))
    balanceIsRead(member)
    return member
  }

  async function readShown(id: number, use: (member: Member) => void): Promise<void> {
    try {
      const member = await latest(() => readMember(id))
      if (member) use(member)
    } catch (error) {
      ElMessage.error(errorText(error, '会员详情加载失败'))
    }
  }

  async function begin(memberId: number): Promise<void> {
    const loading = list.load(1)
    if (!rights.can('laundry_member_info') || !(memberId > 0)) return loading
    const named: Quest = (quest.value = { memberId })
    await loading
    if (quest.value !== named) return
    const row = list.rows.find(({ member_id }) => member_id === memberId)
    if (row) return select(row)
    await readShown(memberId, member => quest.value === named && show(member))
    if (quest.value === named) quest.value = undefined
  }

  function selectLevel(id: number): Promise<void> {
    filters.level = id
    return list.load(1)
  }

  function resetFilters(): Promise<void> {
    filters.keyword = ''
    filters.level = 0
    return list.search()
  }

  /** A write has changed the member: what is shown of them follows, and of nobody else. */
  function changed(memberId: number, changes: Partial<Member>): void {
    written()
    put(memberId, changes)
  }

  function put(memberId: number, changes: Partial<Member>): void {
    const update = (member: Member) => (member.member_id === memberId ? { ...member, ...changes } : member)
    list.rows = list.rows.map(update)
    if (selected.value) selected.value = update(selected.value)
  }

  const readAgain = async (id: number) => put(id, await readMember(id))

  /** After money has moved, or may have. */
  async function reread(member: Member, failure: string): Promise<void> {
    written()
    if (isSelected(member)) void tabs.reload()
    try {
      await readAgain(member.member_id)
    } catch {
      remindOfOldBalance(member, failure)
    }
  }

  /** Other tills take money of the same member, and change them. Where that can't be read, what was known stays. */
  const refresh = ({ member_id }: Member) => readAgain(member_id).catch(() => {})

  function openTab(tab: MemberTab): Promise<void> {
    if (selected.value) void refresh(selected.value)
    return tabs.open(tab)
  }

  /** Shows what a write has added, as long as its member is shown. */
  async function showTab(memberId: number, tab: MemberTab): Promise<void> {
    if (selected.value?.member_id === memberId) await openTab(tab)
  }

  void options.refresh()
  const route = useRoute()
  watch(
    () => route.query.member_id,
    id => route.name === 'member' && void begin(Number(id) || 0),
    { immediate: true },
  )

  return reactive({
    rights,
    options,
    filters,
    list,
    selected,
    whoIsMeant,
    tabs,
    select,
    search: list.search,
    selectLevel,
    resetFilters,
    read,
    changed,
    reread,
    refresh,
    openTab,
    showTab,
  })
}

export type Members = ReturnType<typeof useMembers>
