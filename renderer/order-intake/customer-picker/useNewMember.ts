import { reactive, ref, shallowRef } from 'vue'
import { getMemberOptions, type Member, type MemberLevel } from '../../api/members'
import { carryOut } from '../../common/deeds/carryOut'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { isMobile } from '../../common/values/isMobile'
import { memberMaker } from '../../members/profile/memberMaker'
import { useCounter } from '../useCounter'

/** This id lets the back-end choose its level for new members. */
export const defaultLevel = 0

/** The ordinary level is preset. Without it the clerk chooses, and without any levels the back-end does. */
function presetLevel(levels: readonly MemberLevel[]): number | undefined {
  const ordinary =
    levels.find(({ level_code }) => level_code === 'NORMAL') ??
    levels.find(({ level_name }) => level_name === '普通会员')
  return levels.length ? ordinary?.level_id : defaultLevel
}

/** Adds the customer at the counter as a member. */
export function useNewMember(added: (member: Member) => void) {
  const { order, messages, can } = useCounter()
  const isLeft = useIsLeft()
  const levels = shallowRef<readonly MemberLevel[]>([])
  const levelsLoading = ref(can('laundry_member_options'))
  const form = reactive({ level: levelsLoading.value ? undefined : defaultLevel, name: '', mobile: '' })

  async function loadLevels(): Promise<void> {
    try {
      levels.value = (await getMemberOptions()).member_levels
      form.level = presetLevel(levels.value)
    } catch {
      form.level = defaultLevel
      if (!isLeft()) messages.showWarning('会员等级加载失败，本次可使用商户默认等级')
    } finally {
      levelsLoading.value = false
    }
  }
  if (levelsLoading.value) void loadLevels()

  function complaint() {
    if (form.level === undefined) return { field: 'level', text: '请选择会员等级' }
    if (!form.name.trim()) return { field: 'name', text: '请输入会员姓名' }
    if (!isMobile(form.mobile)) return { field: 'mobile', text: '请输入有效的手机号' }
  }

  const make = memberMaker()
  const save = () =>
    carryOut({
      act: async () =>
        added(
          await make({
            mobile: form.mobile,
            nickname: form.name.trim(),
            member_level: form.level ?? defaultLevel,
            register_store_id: order.selectedStoreId,
            remark: '',
          }),
        ),
      done: '会员已新增',
      failure: '新增会员失败',
      name: `新增会员“${form.name.trim()}”`,
    })

  return { levels, levelsLoading, form, complaint, save }
}
