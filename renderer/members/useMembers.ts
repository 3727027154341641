import { until } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { reactive, ref, shallowRef, watch } from 'vue'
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
    onLoad: () => (deciding.value = ++loads),
  })

  const selected = shallowRef<Member>()
  const tabs = useMemberTabs(rights, () => selected.value?.member_id)
  const { latest, drop } = useLatest()

  let loads = 0
  /** The load whose answer decides who is shown, unless the clerk chooses somebody before it is there; 0: none. */
  const deciding = ref(0)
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

  /** The member whom the address names, until the clerk looks for somebody else. */
  let expected = 0
  /** What was just typed into the search; until its answer. */
  let sought = ''
  /** Whom the last search has found beyond doubt, or the address has named. */
  let found: Member | undefined

  /** The end of a number means whose it is, also when the member on the screen has these digits elsewhere. */
  const isMeant = ({ mobile }: Member) => Boolean(sought) && mobile?.endsWith(sought)

  /** The same member, else the first of the page. */
  function follow(rows: Member[]): void {
    const meant = rows.filter(isMeant)
    const candidates = meant.length ? meant : rows
    found = sought && candidates.length === 1 ? candidates[0] : undefined
    sought = ''
    const same = candidates.find(isSelected)
    if (same) selected.value = same
    decide(same ?? candidates[0])
  }

  function decide(next: Member | undefined): void {
    if (deciding.value && next?.member_id !== selected.value?.member_id) show(next)
    if (!expected) deciding.value = 0
  }

  /**
   * Whom a deed is for that is begun now: who was just looked for may be still to come. Nobody, if the list then shows
   * somebody whom the clerk hasn't named, or if they look for the next one meanwhile.
   */
  async function whoIsMeant(): Promise<Member | undefined> {
    const before = selected.value
    if (deciding.value) await until(deciding).not.toBe(deciding.value)
    if (deciding.value) return undefined
    return [before, found].some(member => member && isSelected(member)) ? selected.value : undefined
  }

  const isSelected = ({ member_id }: Member) => member_id === selected.value?.member_id

  function show(member: Member | undefined): void {
    drop()
    selected.value = member
    tabs.reset()
  }

  async function select(member: Member): Promise<void> {
    if (!rights.can('laundry_member_info')) return
    expected = 0
    sought = ''
    deciding.value = 0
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
    expected = rights.can('laundry_member_info') && memberId > 0 ? memberId : 0
    await list.load(1)
    if (!expected) return
    const row = list.rows.find(({ member_id }) => member_id === expected)
    if (row) return select((found = row))
    await readShown(expected, member => expected && show((found = member)))
    if (expected) deciding.value = 0
  }

  function search(): Promise<void> {
    expected = 0
    if (filters.keyword !== list.applied?.keyword) sought = filters.keyword
    return list.search()
  }

  function selectLevel(id: number): Promise<void> {
    expected = 0
    filters.level = id
    return list.load(1)
  }

  function resetFilters(): Promise<void> {
    filters.keyword = ''
    filters.level = 0
    return search()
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

  /** After money has moved, or may have. */
  async function reread(member: Member, failure: string): Promise<void> {
    written()
    if (isSelected(member)) void tabs.reload()
    try {
      put(member.member_id, await readMember(member.member_id))
    } catch {
      remindOfOldBalance(member, failure)
    }
  }

  /** Shows what a write has added, as long as its member is shown. */
  async function showTab(memberId: number, tab: MemberTab): Promise<void> {
    if (selected.value?.member_id === memberId) await tabs.open(tab)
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
    search,
    selectLevel,
    resetFilters,
    read,
    changed,
    reread,
    showTab,
  })
}

export type Members = ReturnType<typeof useMembers>
