import { computed, reactive, ref } from 'vue'
import { getMemberCoupons } from '../api/coupons'
import { getMemberBalanceLogs, getMemberCards, getMemberOrders, getMemberRecharges } from '../api/members'
import { usePagedList } from '../common/lists/usePagedList'
import type { PageResult } from '../core/client'
import type { MemberRights } from './useMemberRights'

export type MemberTab = '基本信息' | '消费记录' | '充值记录' | '余额明细' | '卡项信息' | '优惠券' | '洗护偏好'

/** The tabs with a member's orders, recharges and so on. Each shows only the newest ones, read whenever it is opened. */
export function useMemberTabs(rights: MemberRights, memberId: () => number | undefined) {
  const recordsOf = <Row>(read: (id: number) => Promise<PageResult<Row>>, failure: string) =>
    usePagedList(() => read(memberId() ?? 0), { failure })
  const records = {
    消费记录: recordsOf(id => getMemberOrders(id), '消费记录加载失败'),
    充值记录: recordsOf(id => getMemberRecharges(id), '充值记录加载失败'),
    余额明细: recordsOf(id => getMemberBalanceLogs(id), '余额明细加载失败'),
    卡项信息: recordsOf(id => getMemberCards(id), '卡项加载失败'),
    优惠券: recordsOf(async id => {
      const data = await getMemberCoupons(id)
      return { data, total: data.length }
    }, '优惠券加载失败'),
  }

  const visible = computed(() => {
    const { can } = rights
    const tabs: [MemberTab, boolean][] = [
      ['基本信息', can('laundry_member_info')],
      ['消费记录', can('laundry_member_orders')],
      ['充值记录', can('laundry_member_recharge_list')],
      ['余额明细', rights.canViewBalanceLogs || rights.canAdjustBalance],
      ['卡项信息', can('laundry_member_card_list')],
      ['优惠券', can('laundry_member_coupon_list')],
      ['洗护偏好', can('laundry_member_info')],
    ]
    return tabs.filter(([, isShown]) => isShown).map(([tab]) => tab)
  })
  const chosen = ref<MemberTab>()
  const active = computed(() => visible.value.find(tab => tab === chosen.value) ?? visible.value[0])

  async function open(tab: MemberTab): Promise<void> {
    if (!visible.value.includes(tab)) return
    chosen.value = tab
    await reload()
  }

  async function reload(): Promise<void> {
    const tab = active.value
    if (!memberId() || !tab || tab === '基本信息' || tab === '洗护偏好') return
    if (tab === '余额明细' && !rights.canViewBalanceLogs) return
    await records[tab].load()
  }

  /** Called when another member is shown: empties the lists and opens the first tab, which may be a list itself. */
  function reset(): void {
    for (const list of Object.values(records)) list.clear()
    chosen.value = undefined
    void reload()
  }

  return reactive({ records, visible, active, open, reload, reset })
}
