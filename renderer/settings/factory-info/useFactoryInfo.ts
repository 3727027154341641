import { ElMessage } from 'element-plus'
import { computed, reactive, ref, watch } from 'vue'
import { getFactoryDetail, updateFactoryDetail, type FactoryInfo, type FactoryUpdate } from '../../api/factory'
import { carryOut } from '../../common/deeds/carryOut'
import { saveOver, takeChanges } from '../../common/deeds/saveOver'
import { formChanges } from '../../common/deeds/useLeaveQuestion'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'

const updateOf = (factory: Partial<FactoryInfo>): FactoryUpdate => ({
  factory_name: factory.factory_name || '',
  contact_name: factory.contact_name || '',
  contact_mobile: factory.contact_mobile || '',
  address: factory.address || '',
  remark: factory.remark || '',
  status: factory.status ?? 1,
})

/** The record of the factory where the user works. */
export function useFactoryInfo() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const form = reactive(updateOf({}))
  let filled: Partial<FactoryUpdate> = {}
  const { isChanged, beginAnew } = formChanges(() => form)
  const saving = ref(false)
  const factory = useLoaded(() => getFactoryDetail(auth.currentFactoryId), '请检查网络或工厂访问权限')
  const mayEdit = computed(() => permissions.hasPermission('laundry_factory_edit'))

  watch(
    () => auth.currentFactoryId,
    id => {
      factory.clear()
      if (id) void factory.load()
    },
    { immediate: true },
  )
  watch(
    () => factory.data,
    record => {
      if (!record) return
      filled = updateOf(record)
      Object.assign(form, filled)
      beginAnew()
    },
  )

  const isShown = computed(() => !!factory.data && !factory.loading && !factory.failure)
  const canSave = computed(() => isShown.value && mayEdit.value && !saving.value)

  async function save(): Promise<void> {
    const shown = factory.data
    if (!shown || !canSave.value) return
    if (!form.factory_name) return void ElMessage.warning('请输入工厂名称')
    if (form.contact_mobile && !/^[\d+\-\s()]{5,20}$/.test(form.contact_mobile)) {
      return void ElMessage.warning('请输入有效的联系电话')
    }
    const edited = takeChanges({ ...form }, filled)
    const isSaved = await carryOut({
      act: () =>
        saveOver(edited, {
          lock: `factory ${shown.id}`,
          read: async () => updateOf(await getFactoryDetail(shown.id)),
          write: update => updateFactoryDetail(shown.id, update),
        }),
      done: '工厂信息已保存',
      failure: '保存工厂信息失败',
      name: '保存工厂信息',
      busy: saving,
    })
    if (isSaved && auth.currentFactoryId === shown.id) await factory.load()
  }

  const isUnsaved = computed(() => isShown.value && !saving.value && isChanged())
  return reactive({ factory, form, mayEdit, canSave, isUnsaved, save })
}
