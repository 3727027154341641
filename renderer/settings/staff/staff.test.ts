import { expect, test, vi } from 'vitest'
import { addStaff, getStaffPage, type StaffOptions, type StaffUser } from '../../api/staff'
import { ApiError } from '../../core/client'
import { complaintOf, fieldsOf, requestOf, type StaffFields } from './staffForm'
import { formatTime, scopeDescription } from './staffTexts'
import { useStaffEditor } from './useStaffEditor'

vi.mock('../../api/staff', () => ({ addStaff: vi.fn(), getStaffPage: vi.fn() }))

const role = (role_id: number, scope_config: StaffOptions['roles'][number]['scope_config']) => ({
  role_id,
  role_key: `role-${role_id}`,
  role_name: '',
  scope_config,
})
const options: StaffOptions = {
  roles: [role(1, { store: 'ASSIGNED_STORES' }), role(2, { store: 'ALL' }), role(3, { factory: 'ASSIGNED_FACTORY' })],
  stores: [],
  factories: [],
}
const clerk: StaffFields = {
  username: 'xiaoman',
  real_name: '何小满',
  mobile: '13800000000',
  head_img: '',
  status: 1,
  role_ids: [1],
  store_ids: [21],
  factory_ids: [],
  default_store_id: 21,
  default_factory_id: 0,
}

test.each([
  [[1], [21]],
  [[2], []],
  [[2, 1], [21]],
  [[9], [21]],
])('with the roles %j the stores %j are sent', (role_ids, store_ids) => {
  const { store_ids: sent, default_store_id } = requestOf({ ...clerk, role_ids }, options)
  expect([sent, default_store_id]).toEqual([store_ids, store_ids[0] ?? 0])
})

test.each([
  [{}, '', true, '初始密码至少 6 位'],
  [{}, '', false, undefined],
  [{}, '12345', false, '新密码至少 6 位'],
  [{ mobile: '23800000000' }, '', false, '请输入正确的手机号'],
  [{ role_ids: [] }, '', false, '请至少选择一个员工角色'],
  [{ store_ids: [], default_store_id: 0 }, '', false, '请至少授权一个门店'],
  [{ role_ids: [3] }, '', false, '请至少授权一个工厂'],
  [{ role_ids: [2], store_ids: [] }, '', false, undefined],
])('%j with the password %j: %s %s', (known, password, isNew, text) =>
  expect(complaintOf({ ...clerk, ...known }, { password, confirm_password: password }, isNew, options)?.text).toBe(
    text,
  ),
)

test('a new account begins in the default store, and in the first one when only another role needs a store', () => {
  const stores = [21, 22].map(id => ({ id, store_name: '', store_short_name: '', is_default: id === 22 ? 1 : 0 }))
  const editor = useStaffEditor(null, { ...options, stores }, async () => false)
  const storesWith = (role: number) => {
    editor.form.role_ids = [role]
    editor.pick('role_ids')
    return editor.form.store_ids
  }
  expect([editor.form.store_ids, storesWith(1), storesWith(2), storesWith(1)]).toEqual([[22], [22], [], [21]])
})

test('the role that is chosen first takes the place of the preset one, and further ones are added', () => {
  const { form, pick } = useStaffEditor(null, options, async () => false)
  const choose = (role: number) => {
    form.role_ids = [...form.role_ids, role]
    pick('role_ids')
    return form.role_ids
  }
  expect([form.role_ids, choose(3), choose(1)]).toEqual([[1], [3], [3, 1]])
})

test.each([
  [['role-2'], 1, '网络连接失败'],
  [['role-1'], 0, '网络连接失败'],
  [['role-1'], 1, ''],
])('after a lost answer, an account with the roles %j and the status %i: “%s”', async (keys, status, failure) => {
  const { username, real_name, mobile } = clerk
  const roles = keys.map(role_key => ({ role_key, role_name: '' }))
  const stored = { username, real_name, mobile, status, roles } as StaffUser
  vi.mocked(addStaff).mockRejectedValue(new ApiError('网络连接失败'))
  vi.mocked(getStaffPage).mockResolvedValue({ data: [stored], total: 1 })
  let told = ''
  const editor = useStaffEditor(null, options, ({ act }) =>
    act().then(
      () => true,
      error => !(told = error.message),
    ),
  )
  Object.assign(editor.form, clerk)
  await editor.save()
  expect(told).toBe(failure)
})

test('an account is read from either form of the record, and its default is among its stores', () => {
  const detail = { status: 0, role_ids: ['1'], store_ids: ['22', '21'], default_store_id: 23 }
  const person = { username: 'a', real_name: 'b', mobile: 'c', head_img: '' }
  const read = fieldsOf({ ...detail, userinfo: person })
  expect(read).toMatchObject({ ...person, status: 0, role_ids: [1], store_ids: [22, 21], default_store_id: 22 })
  expect(fieldsOf({ ...detail, ...person })).toEqual(read)
})

test.each([
  [{ store: 'ALL', factory: 'ASSIGNED_FACTORY', task: 'SELF' }, false, '全部门店，按授权工厂访问，仅本人任务'],
  [{}, false, '无门店数据'],
  [{ factory: 'ALL', task: 'NONE' }, true, '全部工厂，无任务权限'],
  [{ store: 'ALL' }, true, '无工厂数据'],
])('the scope %j, in a factory %s, reads %s', (scope, isFactory, text) =>
  expect(scopeDescription(scope, isFactory)).toBe(text),
)

test('a last login comes in many forms', () => {
  const shown = formatTime(1_767_225_600)
  expect(shown).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d$/)
  expect(['1767225600000', 0, '昨天', '9'.repeat(20)].map(formatTime)).toEqual([
    shown,
    '尚未登录',
    '昨天',
    '9'.repeat(20),
  ])
})
