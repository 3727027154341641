import { ElMessage } from 'element-plus'
import { computed, reactive, ref } from 'vue'
import { getOrderSettings, saveOrderSettings, type OrderSettings } from '../../api/orderSettings'
import { carryOut } from '../../common/carryOut'
import { changedFields, saveOver } from '../../common/saveOver'
import { useLoaded } from '../../common/useLoaded'

const defaults = (): OrderSettings => ({
  order: { default_fulfillment: 'STORE', allow_hold: true, allow_unpaid: true, allow_manual_adjustment: true },
  pickup: { require_full_payment: true },
})

/** Both sections as one list of fields, so that one rule is changed without the others. */
const fieldsOf = ({ order, pickup }: OrderSettings) => ({
  ...defaults().order,
  ...order,
  ...defaults().pickup,
  ...pickup,
})

type Fields = ReturnType<typeof fieldsOf>

const settingsOf = ({ require_full_payment, ...order }: Fields): OrderSettings => ({
  order,
  pickup: { require_full_payment },
})

/** The whole site's rules for taking orders and handing garments over. */
export function useOrderRules() {
  const form = reactive(fieldsOf(defaults()))
  const saving = ref(false)
  let filled = { ...form }

  const stored = useLoaded(async () => {
    const settings = await getOrderSettings()
    filled = fieldsOf(settings)
    Object.assign(form, filled)
    return settings
  }, '订单设置加载失败，请稍后重试')
  void stored.load()

  const mayEdit = computed(() => stored.data?.can_edit === true && !stored.failure)

  async function save(): Promise<void> {
    if (stored.loading || saving.value) return
    if (!mayEdit.value) return void ElMessage.warning('当前账号没有修改订单设置的权限')
    await carryOut({
      act: async () => {
        filled = await saveOver(changedFields({ ...form }, filled), {
          read: async () => fieldsOf(await getOrderSettings()),
          write: fields => saveOrderSettings(settingsOf(fields)),
        })
        Object.assign(form, filled)
      },
      done: '订单设置已保存',
      failure: '订单设置保存失败，请稍后重试',
      busy: saving,
    })
  }

  return reactive({
    stored,
    order: form,
    /** As the clerk says it; the record says the opposite. */
    allowDebtPickup: computed({
      get: () => !form.require_full_payment,
      set: isAllowed => (form.require_full_payment = !isAllowed),
    }),
    isLocked: computed(() => saving.value || !mayEdit.value),
    canSave: mayEdit,
    save,
  })
}
