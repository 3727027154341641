import { ref } from 'vue'
import { getMemberInfo, type Member } from '../api/members'
import { isMobile } from '../common/values/isMobile'
import { useLatest } from '../common/useLatest'
import { balanceIsRead } from '../members/oldBalance'
import type { CounterMessages } from './counterMessages'
import { guestNameAtFirst, type CounterState } from './counterState'
import { customerLine } from './orderPayload'
import type { useCatalogue } from './useCatalogue'

interface CustomerOptions {
  state: CounterState
  messages: Pick<CounterMessages, 'showWarning' | 'tell' | 'confirmed'>
  catalogue: Pick<ReturnType<typeof useCatalogue>, 'loadCatalogAnew' | 'loadError'>
}

/** For whom the order is taken: a member, or a guest who leaves a name and a number. */
export function useCustomer({ state, messages, catalogue }: CustomerOptions) {
  const memberDialog = ref(false)
  const { loading: customerApplying, latest: latestChoice } = useLatest()
  const { latest } = useLatest()

  const chooseCustomer = () => {
    memberDialog.value = true
  }

  function setMember(member: Member): void {
    balanceIsRead(member)
    state.member.value = member
    state.isFormerCustomer.value = false
    state.isGuest.value = false
    state.guestName.value = guestNameAtFirst
    state.guestMobile.value = ''
  }

  function setGuest(name: string, mobile: string): void {
    state.member.value = null
    state.isFormerCustomer.value = false
    state.isGuest.value = true
    state.guestName.value = name || guestNameAtFirst
    state.guestMobile.value = mobile
  }

  function resetCustomer(): void {
    setGuest('', '')
    state.isGuest.value = false
  }

  /**
   * Another customer has other prices, so the basket has to be emptied, and the clerk is asked first. `danger` keeps
   * Enter from answering: one Enter has chosen the customer, and a second one out of habit mustn't empty the basket.
   */
  const mayEmptyBasket = async (title: string, text: string) =>
    !state.items.value.length || messages.confirmed({ title, text, yes: '继续切换', no: '取消', danger: true })

  /**
   * Changes the customer, and loads their prices. Only the newest choice counts: on a slow line the clerk may have
   * chosen somebody else before the prices are there.
   */
  async function apply(change: () => void, reload: boolean, done: string): Promise<void> {
    const isLoaded = await latestChoice(async () => {
      const former = customerLine(state.inHand.value)
      change()
      // If the same guest is confirmed again, the basket still belongs to its hold. Otherwise the hold would stay in
      // the list, and could become a second order.
      const isSame = !reload && customerLine(state.inHand.value) === former
      if (!isSame || !state.items.value.length) state.activeHoldId.value = 0
      return reload ? catalogue.loadCatalogAnew() : true
    })
    if (isLoaded === undefined) return
    if (isLoaded) messages.tell('success', done)
    memberDialog.value = false
  }

  async function confirmMemberSelection(chosen: Member): Promise<void> {
    if (chosen.member_id === state.memberId.value) {
      if (customerApplying.value) return
      state.isFormerCustomer.value = false
      memberDialog.value = false
      // A hold that couldn't be taken up leaves its member, but no services to choose from.
      if (catalogue.loadError.value) void catalogue.loadCatalogAnew()
      // The reminder about an old balance says that the member should be chosen again, so this has to read the balance.
      return refreshMember().catch(() => messages.showWarning('会员余额刷新失败，请重新选择会员'))
    }
    const question = '切换会员后将按新会员等级刷新价格，并清空当前已选衣物。是否继续？'
    if (!(await mayEmptyBasket('切换会员', question))) return
    await apply(() => setMember(chosen), true, '会员已选择，价目表已按会员等级刷新')
  }

  async function confirmGuestSelection(name: string, mobile: string): Promise<void> {
    if (!name.trim()) return messages.showWarning('请输入散客姓名')
    if (!isMobile(mobile)) return messages.showWarning('请输入正确的 11 位手机号')
    const hadMember = state.member.value !== null
    const question = '切换为散客后将按普通价格刷新，并清空当前已选衣物。是否继续？'
    if (hadMember && !(await mayEmptyBasket('切换为散客', question))) return
    // A hold that couldn't be taken up leaves its guest, but no services to choose from.
    const reload = hadMember || catalogue.loadError.value !== ''
    await apply(() => setGuest(name.trim(), mobile), reload, '已使用散客信息开单')
  }

  /** Reads the balance again, after a payment or a recharge. The coupon and a price change stay. */
  async function refreshMember(): Promise<void> {
    const asked = state.memberId.value
    if (!asked) return
    const member = await latest(() => getMemberInfo(asked))
    if (!member) return
    balanceIsRead(member)
    if (state.memberId.value === asked) state.member.value = member
  }

  return {
    memberDialog,
    customerApplying,
    chooseCustomer,
    setMember,
    setGuest,
    resetCustomer,
    confirmMemberSelection,
    confirmGuestSelection,
    refreshMember,
  }
}
