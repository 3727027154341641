import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import { getCouponDefinitions, type CouponDefinition } from '../api/coupons'
import type { Member, MemberCard } from '../api/members'
import { errorText } from '../common/values/errorText'
import { shareRun } from '../common/deeds/shareRun'
import { useAuthStore } from '../core/useAuthStore'
import type { Members } from './useMembers'

interface Store {
  id: number
  name: string
}

/** A dialog keeps the member whom it was opened for, whoever is selected meanwhile. */
export type OpenedForMember = { member: Member } & (
  | { dialog: 'edit' | 'remark' }
  | { dialog: 'recharge' | 'adjustment' | 'sale'; store: Store }
  | { dialog: 'refund'; store: Store; card: MemberCard }
  | { dialog: 'coupon'; coupons: CouponDefinition[] }
)
type Opened = OpenedForMember | { dialog: 'add' }

const noStore = '当前门店尚未就绪，请刷新门店信息后重试'

/** Which dialog is open, and for whom. */
export function useMemberDialogs(members: Members) {
  const auth = useAuthStore()
  const { rights, options } = members
  /** Pressed again while it runs, a button waits for the same answer. */
  const readOptions = shareRun(options.load)
  const opened = shallowRef<Opened>()
  /** Each opening is a dialog of its own, also when it is of the same kind. */
  const openings = ref(0)
  /** Presses whose dialog is still to come. */
  const awaited = ref(0)

  function show(next: Opened): void {
    openings.value++
    opened.value = next
  }

  /**
   * What a dialog needs is read first. By then another member may be shown, or a dialog has been opened, with what was
   * typed into it: then none opens.
   */
  async function openWith<T>(read: () => Promise<T | undefined>, open: (member: Member, needed: T) => Opened | false) {
    const before = openings.value
    awaited.value++
    try {
      const asked = await members.whoIsMeant()
      if (!asked) return void ElMessage.warning('请先选择会员')
      const needed = await read()
      const member = await members.whoIsMeant()
      if (needed === undefined || member?.member_id !== asked.member_id || openings.value !== before) return
      const next = open(member, needed)
      if (next) show(next)
    } finally {
      awaited.value--
    }
  }

  const storeHere = () => options.data?.stores.find(({ id }) => id === auth.currentStoreId)

  /** The options are read again when they lack the store: they may have failed, or be older than it. */
  async function currentStore(refusal = noStore): Promise<Store | undefined> {
    if (!storeHere()) await readOptions()
    const store = storeHere()
    if (!store) return void ElMessage.warning(refusal)
    return { id: store.id, name: store.store_name || store.store_short_name }
  }

  const openMoney = (dialog: 'recharge' | 'adjustment') =>
    openWith(currentStore, (member, store) => ({ dialog, member, store }))

  async function issuableCoupons(): Promise<CouponDefinition[] | undefined> {
    try {
      const { data } = await getCouponDefinitions({ status: 'ACTIVE', page: 1, limit: 100 })
      if (data?.length) return data
      ElMessage.warning('当前没有发放中的优惠券，请先在优惠券管理中启用')
    } catch (error) {
      ElMessage.error(errorText(error, '优惠券列表加载失败'))
    }
  }

  async function openAdd(): Promise<void> {
    if (!rights.can('laundry_member_add')) return
    const before = openings.value
    if (!options.data) await readOptions()
    if (openings.value === before) show({ dialog: 'add' })
  }

  return reactive({
    opened,
    openings,
    isAwaited: computed(() => awaited.value > 0),
    /** For as long as the money dialogs are open. */
    isStoreOpen: (id: number) => storeHere()?.id === id,
    close: () => (opened.value = undefined),
    openAdd,
    openRecharge: () => rights.canRecharge && openMoney('recharge'),
    openBalanceAdjustment: () => rights.canAdjustBalance && openMoney('adjustment'),
    openCardActivation: () =>
      rights.canSellCards &&
      openWith(currentStore, (member, store) => member.status !== 0 && { dialog: 'sale', member, store }),
    openCardRefund(card: MemberCard) {
      if (!rights.can('laundry_member_card_refund')) return
      const refusal = '当前卡项或门店不能登记退款'
      if (!card.can_refund) return ElMessage.warning(refusal)
      const { selected: owner } = members
      const cards = members.tabs.records.卡项信息
      void openWith(
        async () => (await cards.refresh(), currentStore(refusal)),
        (member, store) => {
          if (member.member_id !== owner?.member_id) return false
          // The card may have been used or given back at another till, and the dialog would have the clerk pay for it.
          const known = cards.rows.find(({ id }) => id === card.id)
          if (known?.can_refund) return { dialog: 'refund', member, store, card: known }
          ElMessage.warning(refusal)
          return false
        },
      )
    },
    openCouponIssue: () =>
      rights.canIssueCoupons && openWith(issuableCoupons, (member, coupons) => ({ dialog: 'coupon', member, coupons })),
    openMemberEdit: () =>
      rights.can('laundry_member_edit') &&
      openWith(
        async () => (options.data || (await readOptions()), true),
        member => ({ dialog: 'edit', member }),
      ),
    openRemark: () =>
      rights.can('laundry_member_remark_edit') &&
      openWith(
        async () => true,
        member => ({ dialog: 'remark', member }),
      ),
  })
}

export type MemberDialogs = ReturnType<typeof useMemberDialogs>
