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
import { carryOut } from '../../common/carryOut'
import { changesToWrite, saveOver } from '../../common/saveOver'
import { sureWrite } from '../../common/sureWrite'
import { useLoaded } from '../../common/useLoaded'
import { complaintOf, fieldsOf, needsOf, requestOf, withDefaults, type StaffFields } from './staffForm'

async function findAccount({ username, real_name, mobile }: StaffFields): Promise<number | undefined> {
  const { data } = await getStaffPage({ page: 1, limit: 50, keyword: username, store_id: 0, role_id: 0, status: '' })
  return data.find(
    account => account.username === username && account.real_name === real_name && account.mobile === mobile,
  )?.uid
}

/** One account as the dialog edits it; without a row, a new one. */
export function useStaffEditor(row: StaffUser | null, options: StaffOptions, changed: () => unknown) {
  const passwords = reactive({ password: '', confirm_password: '' })
  const form = reactive<StaffFields>(fieldsOf({ status: 1 }))
  let filled: StaffFields = fieldsOf({ status: 1 })
  /** Presets follow the roles; what was loaded or picked by hand stays. */
  const isPicked = { stores: false, factories: false }

  const needs = computed(() => needsOf(form.role_ids, options))

  const detail = useLoaded(async () => {
    if (!row) return null
    const found = await getStaffDetail(row.uid)
    filled = fieldsOf(found, row)
    Object.assign(form, filled)
    isPicked.stores = filled.store_ids.length > 0
    isPicked.factories = filled.factory_ids.length > 0
    return found
  }, '员工资料加载失败')

  function preset(store = options.stores[0]): void {
    const [factory] = options.factories
    if (!isPicked.stores) form.store_ids = needs.value.stores && store ? [store.id] : []
    if (!isPicked.factories) form.factory_ids = needs.value.factories && factory ? [factory.id] : []
    Object.assign(form, withDefaults(form))
  }

  function pick(kind: 'stores' | 'factories'): void {
    isPicked[kind] = true
    Object.assign(form, withDefaults(form))
  }

  if (row) void detail.load()
  else {
    const first = options.roles[0]
    form.role_ids = first ? [Number(first.role_id)] : []
    preset(options.stores.find(({ is_default }) => Number(is_default) === 1))
  }

  const write = sureWrite()
  const create = (account: StaffSaveRequest) =>
    write(
      () => addStaff(account),
      () => findAccount(account),
      // The list doesn't tell a password.
      account,
    )

  const save = () => {
    const typed = { ...form }
    const secret = { ...passwords }
    return carryOut<unknown>({
      act: () => {
        if (!row) return create({ ...requestOf(typed, options), ...secret })
        const edited = changesToWrite(requestOf(typed, options), filled)
        return saveOver(
          // Nobody can read a password, so without an answer a new one counts as not saved.
          { ...edited, ...secret },
          {
            read: async () => ({ ...fieldsOf(await getStaffDetail(row.uid), row), password: '', confirm_password: '' }),
            write: fields => editStaff(row.uid, { ...fields, ...withDefaults(fields) }),
          },
        )
      },
      done: row ? '员工资料已更新' : '员工已新增',
      failure: '员工保存失败',
    }).finally(changed)
  }

  return reactive({
    form,
    passwords,
    needs,
    detail,
    preset,
    pick,
    check: () => complaintOf(form, passwords, !row, options),
    save,
  })
}
