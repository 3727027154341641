import { computed, reactive } from 'vue'
import {
  addStaff,
  editStaff,
  getStaffDetail,
  getStaffPage,
  type StaffOptions,
  type StaffSaveRequest,
  type StaffUser,
} from '../../api/staff'
import { findRow } from '../../common/lists/allRows'
import type { Deed } from '../../common/deeds/carryOut'
import { isAsTyped } from '../../common/deeds/isAsTyped'
import { saveOver, takeChanges } from '../../common/deeds/saveOver'
import { repeatableWrite } from '../../common/deeds/actOrFind'
import { formChanges } from '../../common/deeds/useLeaveQuestion'
import { useLoaded } from '../../common/useLoaded'
import { complaintOf, defaultWorkplaces, fieldsOf, needsOf, requestOf, type StaffFields } from './staffForm'

/** Finds the account that a save without an answer has created. The list names an account's roles by key, not by id. */
function findAccount(sent: StaffFields, { roles }: StaffOptions): Promise<StaffUser | undefined> {
  const keys = (of?: { role_key: string }[] | null) => JSON.stringify(of?.map(({ role_key }) => role_key).sort())
  const { username, real_name, mobile, status } = sent
  const given = keys(roles.filter(({ role_id }) => sent.role_ids.includes(Number(role_id))))
  return findRow(
    page => getStaffPage({ ...page, keyword: username, store_id: 0, role_id: 0, status: '' }),
    account => isAsTyped({ username, real_name, mobile, status }, account) && keys(account.roles) === given,
  )
}

/** Runs a save and reports its outcome, even if the dialog was closed meanwhile. */
export type SaveStaff = (deed: Deed<unknown>) => Promise<boolean>

/** The form of one account; without a row, of a new one. */
export function useStaffEditor(row: StaffUser | null, options: StaffOptions, saveStaff: SaveStaff) {
  const passwords = reactive({ password: '', confirm_password: '' })
  const form = reactive<StaffFields>(fieldsOf({ status: 1 }))
  let filled: StaffFields = fieldsOf({ status: 1 })
  /** What was loaded or chosen by hand. The rest is preset: the first role, with a store or factory if it needs one. */
  const isPicked = { role_ids: row !== null, store_ids: false, factory_ids: false }

  const needs = computed(() => needsOf(form.role_ids, options))

  const detail = useLoaded(async () => {
    if (!row) return null
    const found = await getStaffDetail(row.uid)
    filled = fieldsOf(found, row)
    Object.assign(form, filled)
    isPicked.store_ids = filled.store_ids.length > 0
    isPicked.factory_ids = filled.factory_ids.length > 0
    beginAnew()
    return found
  }, '员工资料加载失败')

  /** Presets store and factory. The preset store stays the same as long as a role needs one. */
  function preset(storeId = form.store_ids[0] ?? options.stores[0]?.id): void {
    const [factory] = options.factories
    if (!isPicked.store_ids) form.store_ids = needs.value.stores && storeId ? [storeId] : []
    if (!isPicked.factory_ids) form.factory_ids = needs.value.factories && factory ? [factory.id] : []
    Object.assign(form, defaultWorkplaces(form))
  }

  /**
   * Called when something was chosen by hand. At first it takes the place of what was preset: a new clerk would get the
   * rights of the first role, too, and begin in another store.
   */
  function pick(field: keyof typeof isPicked): void {
    if (!isPicked[field]) form[field] = form[field].slice(-1)
    isPicked[field] = true
    preset()
  }

  if (row) void detail.load()
  else {
    const first = options.roles[0]
    form.role_ids = first ? [Number(first.role_id)] : []
    preset(options.stores.find(({ is_default }) => Number(is_default) === 1)?.id)
  }

  const { isChanged, beginAnew } = formChanges(() => [form, passwords])

  const write = repeatableWrite()
  const create = (account: StaffSaveRequest) =>
    write<unknown>(
      () => addStaff(account),
      () => findAccount(account, options),
      // The list doesn't tell passwords, so an account that is found counts only if every try has sent the same.
      account,
    )

  const save = () => {
    const typed = { ...form }
    const secret = { ...passwords }
    return saveStaff({
      act: async () => {
        if (!row) return create({ ...requestOf(typed, options), ...secret })
        const edited = takeChanges(requestOf(typed, options), filled)
        return saveOver(
          // Passwords can't be read back. So after a save without an answer a new password counts as not saved.
          now => ({ ...edited(now), ...secret }),
          {
            lock: `account ${row.uid}`,
            read: async () => ({ ...fieldsOf(await getStaffDetail(row.uid), row), password: '', confirm_password: '' }),
            write: fields => editStaff(row.uid, { ...fields, ...defaultWorkplaces(fields) }),
          },
        )
      },
      done: row ? '员工资料已更新' : '员工已新增',
      failure: '员工保存失败',
      name: `保存员工“${typed.real_name}”`,
    })
  }

  return reactive({
    form,
    passwords,
    needs,
    detail,
    pick,
    isChanged,
    check: () => complaintOf(form, passwords, !row, options),
    save,
  })
}
