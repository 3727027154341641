import { ElMessage } from 'element-plus'
import { computed, reactive, ref } from 'vue'
import { getOrderSettings, saveOrderSettings, type OrderSettings } from '../../api/orderSettings'
import { carryOut } from '../../common/deeds/carryOut'
import { saveOver, takeChanges } from '../../common/deeds/saveOver'
import { useLoaded } from '../../common/useLoaded'

const defaults = (): OrderSettings => ({
  order: { default_fulfillment: 'STORE', allow_hold: true, allow_unpaid: true, allow_manual_adjustment: true },
  pickup: { require_full_payment: true },
})

/**
 * Settings that the answer lacks get their defaults. Unknown ones within the two sections are kept, and sent back with
 * the next save.
 */
const withDefaults = ({ order, pickup }: OrderSettings): OrderSettings => ({
  order: { ...defaults().order, ...order },
  pickup: { ...defaults().pickup, ...pickup },
})

/** The whole site's rules for taking orders and handing garments over. */
export function useOrderRules() {
  const form = reactive(defaults())
  const saving = ref(false)
  let filled = defaults()

  function fill(settings: OrderSettings): void {
    filled = withDefaults(settings)
    Object.assign(form, withDefaults(settings))
  }

  const stored = useLoaded(async () => {
    const settings = await getOrderSettings()
    fill(settings)
    return settings
  }, '订单设置加载失败，请稍后重试')
  void stored.load()

  const mayEdit = computed(() => stored.data?.can_edit === true && !stored.failure)

  async function save(): Promise<void> {
    if (stored.loading || saving.value) return
    if (!mayEdit.value) return void ElMessage.warning('当前账号没有修改订单设置的权限')
    const order = takeChanges(form.order, filled.order)
    const pickup = takeChanges(form.pickup, filled.pickup)
    const edited = (now: OrderSettings) => ({
      order: { ...now.order, ...order(now.order) },
      pickup: { ...now.pickup, ...pickup(now.pickup) },
    })
    await carryOut({
      act: async () =>
        fill(
          await saveOver(edited, {
            lock: 'order rules',
            read: async () => withDefaults(await getOrderSettings()),
            write: saveOrderSettings,
          }),
        ),
      done: '订单设置已保存',
      failure: '订单设置保存失败，请稍后重试',
      name: '订单设置保存',
      busy: saving,
    })
  }

  return reactive({
    stored,
    form,
    /** Whether unpaid orders may be handed over; the record stores the opposite. */
    allowDebtPickup: computed({
      get: () => !form.pickup.require_full_payment,
      set: isAllowed => (form.pickup.require_full_payment = !isAllowed),
    }),
    isLocked: computed(() => saving.value || !mayEdit.value),
    canSave: mayEdit,
    save,
  })
}
