import { ElMessageBox } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import { getStaffOptions, getStaffPage, type StaffOptions, type StaffUser } from '../../api/staff'
import { carryOut } from '../../common/deeds/carryOut'
import { answerOf } from '../../common/deeds/confirmThen'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { usePermissionStore } from '../../core/usePermissionStore'
import { formatTime, nameOf, rolesOf, storesOf } from './staffTexts'
import type { SaveStaff } from './useStaffEditor'

const noFilters = () => ({ keyword: '', storeId: 0, roleId: 0, status: '' as number | '' })

/** The site's accounts, and the roles and workplaces that can be given to them. */
export function useStaff(isFactory: boolean) {
  const { hasPermission, hasAllPermissions } = usePermissionStore()
  const filters = reactive(noFilters())
  const edited = shallowRef<{ row: StaffUser | null } | null>(null)

  const mayAdd = computed(() => hasAllPermissions(['laundry_rbac_user_add', 'laundry_rbac_user_options']))
  const mayEdit = computed(() =>
    hasAllPermissions(['laundry_rbac_user_edit', 'laundry_rbac_user_info', 'laundry_rbac_user_options']),
  )

  const loadedOptions = useLoaded(getStaffOptions, '员工选项加载失败')
  const options = computed<StaffOptions>(() => {
    const { roles, stores, factories } = loadedOptions.data ?? { roles: [], stores: [], factories: [] }
    return { roles: roles.filter(({ role_id }) => role_id), stores, factories }
  })

  const list = usePagedList(
    async ({ page, limit, keyword, storeId, roleId, status }) =>
      hasPermission('laundry_rbac_user_list')
        ? getStaffPage({ page, limit, keyword, store_id: storeId, role_id: roleId, status })
        : { data: [], total: 0 },
    { limit: 10, failure: '员工列表加载失败', filters: () => ({ ...filters }) },
  )

  if (hasPermission('laundry_rbac_user_options')) void loadedOptions.refresh()
  void list.load()

  /** The dialog opens once the options are known: without them it has no roles or workplaces to offer. */
  function edit(row: StaffUser | null): void {
    if (row ? !(row.can_manage && mayEdit.value) : !mayAdd.value) return
    edited.value = { row }
    if (!loadedOptions.data) void loadedOptions.refresh()
  }

  function show(row: StaffUser): void {
    const lines = [
      `登录账号：${row.username || '—'}`,
      `手机号：${row.mobile || '—'}`,
      `角色：${rolesOf(row)}`,
      isFactory ? '工厂范围：请在编辑中查看' : `门店：${storesOf(row)}`,
      `最近登录：${formatTime(row.last_time)}`,
    ]
    void answerOf(
      ElMessageBox.alert(lines.join('\n'), nameOf(row), {
        confirmButtonText: '关闭',
        customClass: 'staff-summary',
        closeOnPressEscape: true,
      }),
    )
  }

  /** Whether an account is being saved. The next dialog can be opened meanwhile, but not save yet. */
  const saving = ref(false)
  const save: SaveStaff = deed =>
    carryOut({ ...deed, busy: saving }).finally(() => void list.refresh('员工列表未能更新，显示的可能是旧资料'))

  function reset(): Promise<void> {
    Object.assign(filters, noFilters())
    return list.search()
  }

  const hasOptions = computed(() => !!loadedOptions.data)
  return reactive({ filters, edited, mayAdd, mayEdit, hasOptions, options, list, edit, saving, save, show, reset })
}

export type Staff = ReturnType<typeof useStaff>
