import { ElMessage } from 'element-plus'
import { reactive, watch } from 'vue'
import { useRoute } from 'vue-router'
import { getMemberInfo, getMemberOptions, getMemberPage, type Member } from '../api/members'
import { useIsLeft } from '../common/deeds/useIsLeft'
import { endedAfterLeaving } from '../common/deeds/useMoneyRegistration'
import { useLoaded } from '../common/useLoaded'
import { usePagedList } from '../common/lists/usePagedList'
import { freshReads } from './freshReads'
import { memberLine } from './memberTexts'
import { balanceIsRead, oldBalance, remindOfOldBalance } from './oldBalance'
import { useMemberRights } from './useMemberRights'
import { type MemberTab, useMemberTabs } from './useMemberTabs'
import { useShownMember } from './useShownMember'

/** The members, and the one whose record is shown. Neither shows an answer from before a write of this screen. */
export function useMembers() {
  const { read, written } = freshReads()
  const rights = useMemberRights()
  const options = useLoaded(getMemberOptions, '门店与会员等级加载失败')
  const filters = reactive({ keyword: '', level: 0 })
  const list = usePagedList(query => read(() => getMemberPage({ ...query, member_level: filters.level })), {
    limit: 15,
    filters: () => ({ keyword: filters.keyword }),
    failure: '会员列表加载失败',
    onLoad: () => awaitList(),
  })
  watch(
    () => list.answered,
    answer => answer?.data.forEach(balanceIsRead),
    { flush: 'sync' },
  )

  async function readMember(id: number): Promise<Member> {
    const member = await read(() => getMemberInfo(id))
    balanceIsRead(member)
    return member
  }

  const tabs = useMemberTabs(rights, () => selected.value?.member_id)
  const { selected, awaitList, select, begin } = useShownMember({
    list,
    readMember,
    put,
    mayRead: () => rights.can('laundry_member_info'),
    switched: tabs.reset,
  })

  function selectLevel(id: number): Promise<void> {
    filters.level = id
    return list.load(1)
  }

  function resetFilters(): Promise<void> {
    filters.keyword = ''
    filters.level = 0
    return list.search()
  }

  /** Called after a write, with the fields that it has changed. */
  function changed(memberId: number, changes: Partial<Member>): void {
    written()
    put(memberId, changes)
  }

  /** Changes the member in the list and in the record, so that both show the same balance. */
  function put(memberId: number, changes: Partial<Member>): void {
    const update = (member: Member) => (member.member_id === memberId ? { ...member, ...changes } : member)
    list.rows = list.rows.map(update)
    if (selected.value) selected.value = update(selected.value)
  }

  const readAgain = async (id: number) => put(id, await readMember(id))

  /** Called when the member's money has moved, or may have. If reading them again fails, `failure` is the reminder. */
  async function reread(member: Member, failure: string): Promise<void> {
    written()
    if (member.member_id === selected.value?.member_id) void tabs.reload()
    try {
      await readAgain(member.member_id)
    } catch {
      remindOfOldBalance(member, failure)
    }
  }

  endedAfterLeaving.on(async whose => {
    // A registration has ended after its dialog. A list that is being read may still hold the balance from before.
    written()
    const member = selected.value
    if (member && memberLine(member) === whose) await reread(member, oldBalance.afterDoubt)
  })

  /** Reads the member again, whom another till may have changed or taken money from. A failure changes nothing. */
  const refresh = ({ member_id }: Member) => readAgain(member_id).catch(() => {})

  function openTab(tab: MemberTab): Promise<void> {
    if (selected.value) void refresh(selected.value)
    return tabs.open(tab)
  }

  const isLeft = useIsLeft()

  /**
   * Shows the tab to which a write has added something, and then tells `done`. If the screen was left, or shows another
   * member by now, the text names the one whom it is about.
   */
  async function showTab(member: Member, tab: MemberTab, done = ''): Promise<void> {
    const isShown = () => !isLeft() && selected.value?.member_id === member.member_id
    if (isShown()) await openTab(tab)
    if (done) ElMessage.success(isShown() ? done : `${memberLine(member)}：${done}`)
  }

  void options.refresh()
  void begin(Number(useRoute().query.member_id) || 0)

  return reactive({
    rights,
    options,
    filters,
    list,
    selected,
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
