import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { getMemberOptions, quickAddMember, type Member, type MemberLevel } from '../../api/members'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'
import { useCounter } from '../useCounter'
import { isMobile } from '../useCustomer'

/** Stands for the level that the business gives to new members. */
export const defaultLevel = 0

/** The ordinary level is preset; where there is none, the clerk chooses. */
function presetLevel(levels: readonly MemberLevel[]): number | undefined {
  const ordinary =
    levels.find(({ level_code }) => level_code === 'NORMAL') ??
    levels.find(({ level_name }) => level_name === '普通会员')
  return levels.length ? ordinary?.level_id : defaultLevel
}

/** Makes a member out of somebody who stands at the counter. */
export function useQuickAdd(added: (member: Member) => void) {
  const { order, messages, can } = useCounter()
  const addMemberDialog = ref(false)
  const addingMember = ref(false)
  const levels = shallowRef<readonly MemberLevel[]>([])
  const form = reactive({ level: undefined as number | undefined, name: '', mobile: '' })
  const { loading: memberLevelsLoading, latest, drop } = useLatest()
  watch(addMemberDialog, isOpen => isOpen || drop())

  const canAddOrderMember = computed(
    () => can('laundry_member_search') && can('laundry_member_add') && order.selectedStore !== null,
  )

  async function openAddMemberDialog(): Promise<void> {
    if (!canAddOrderMember.value) return
    levels.value = []
    Object.assign(form, { level: defaultLevel, name: '', mobile: '' })
    addMemberDialog.value = true
    if (!can('laundry_member_options')) return
    form.level = undefined
    try {
      const options = await latest(getMemberOptions)
      if (!options) return
      levels.value = options.member_levels
      form.level = presetLevel(options.member_levels)
    } catch {
      form.level = defaultLevel
      messages.showWarning('会员等级加载失败，本次可使用商户默认等级')
    }
  }

  async function saveNewMember(): Promise<void> {
    if (addingMember.value || memberLevelsLoading.value || !canAddOrderMember.value) return
    const { level, mobile } = form
    const nickname = form.name.trim()
    if (level === undefined) return messages.showWarning('请选择会员等级')
    if (!nickname) return messages.showWarning('请输入会员姓名')
    if (!isMobile(mobile)) return messages.showWarning('请输入有效的手机号')
    addingMember.value = true
    try {
      const register_store_id = order.selectedStoreId
      const member = await quickAddMember({ mobile, nickname, member_level: level, register_store_id, remark: '' })
      addMemberDialog.value = false
      added(member)
      messages.tell('success', '会员已新增')
    } catch (error) {
      messages.tell('error', errorText(error, '新增会员失败'))
    } finally {
      addingMember.value = false
    }
  }

  return {
    addMemberDialog,
    addingMember,
    levels,
    form,
    memberLevelsLoading,
    canAddOrderMember,
    openAddMemberDialog,
    saveNewMember,
  }
}
