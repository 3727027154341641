import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import { getCouponDefinitions, type CouponDefinition } from '../api/coupons'
import type { Member, MemberCard } from '../api/members'
import { isTextField } from '../common/input/scanTakers'
import { errorText } from '../common/values/errorText'
import { shareRun } from '../common/deeds/shareRun'
import { useAuthStore } from '../core/useAuthStore'
import type { Members } from './useMembers'

interface Store {
  id: number
  name: string
}

/** The open dialog, with the member for whom it was opened. They stay the same, whoever is selected meanwhile. */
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
  /** A button that is pressed again while the options are read waits for the same answer. */
  const readOptions = shareRun(options.load)
  const opened = shallowRef<Opened>()
  /** The number of openings, and so the key of the open dialog: each opening begins with a fresh form. */
  const openings = ref(0)
  /** How many buttons were pressed whose dialog hasn't opened yet. */
  const awaited = ref(0)

  function show(next: Opened): void {
    openings.value++
    opened.value = next
  }

  /**
   * Whether the clerk has gone on to another dialog or to the search. A dialog that opened then would get what they are
   * typing there.
   */
  const isElsewhere = (before: number) => openings.value !== before || isTextField(document.activeElement)

  /** Reads what a dialog needs, and then opens it, unless another member is shown by then or the clerk is elsewhere. */
  async function openWith<T>(read: () => Promise<T | undefined>, open: (member: Member, needed: T) => Opened | false) {
    const before = openings.value
    awaited.value++
    try {
      const asked = members.selected?.member_id
      const needed = await read()
      const member = members.selected
      if (needed === undefined || !member || member.member_id !== asked || isElsewhere(before)) return
      const next = open(member, needed)
      if (next) show(next)
    } finally {
      awaited.value--
    }
  }

  const storeHere = () => options.data?.stores.find(({ id }) => id === auth.currentStoreId)

  /** Options without the current store are read again: they may have failed to load, or be older than the store. */
  async function currentStore(refusal = noStore): Promise<Store | undefined> {
    if (!storeHere()) await readOptions()
    const store = storeHere()
    if (!store) return void ElMessage.warning(refusal)
    return { id: store.id, name: store.store_name || store.store_short_name }
  }

  const openMoney = (dialog: 'recharge' | 'adjustment') =>
    openWith(currentStore, (member, store) => ({ dialog, member, store }))

  /**
   * The form is filled from the member's record and saved as a whole. So the record is read again first: another till may
   * have changed it since the member was shown.
   */
  const openForm = (dialog: 'edit' | 'remark') =>
    openWith(
      async () => {
        if (members.selected) await members.refresh(members.selected)
        if (dialog === 'edit' && !options.data) await readOptions()
        return true
      },
      member => ({ dialog, member }),
    )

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
    if (!isElsewhere(before)) show({ dialog: 'add' })
  }

  return reactive({
    opened,
    openings,
    isAwaited: computed(() => awaited.value > 0),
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
        async () => {
          const { answered } = cards
          await cards.refresh()
          // If the cards can't be read, the list has said so.
          if (cards.answered !== answered) return currentStore(refusal)
        },
        (member, store) => {
          if (member.member_id !== owner?.member_id) return false
          // The card may have been used or refunded at another till, and the clerk would pay out money for it.
          const known = cards.rows.find(({ id }) => id === card.id)
          if (known?.can_refund) return { dialog: 'refund', member, store, card: known }
          ElMessage.warning(refusal)
          return false
        },
      )
    },
    openCouponIssue: () =>
      rights.canIssueCoupons && openWith(issuableCoupons, (member, coupons) => ({ dialog: 'coupon', member, coupons })),
    openMemberEdit: () => rights.can('laundry_member_edit') && openForm('edit'),
    openRemark: () => rights.can('laundry_member_remark_edit') && openForm('remark'),
  })
}

export type MemberDialogs = ReturnType<typeof useMemberDialogs>
