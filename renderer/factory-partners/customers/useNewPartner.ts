import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  addFactoryPartner,
  type FactoryPartnerOptions,
  getFactoryPartnerOptions,
  resolveFactoryPartnerClientStore,
} from '../../api/partnerships'
import { errorText } from '../../common/values/errorText'
import { carryOut } from '../../common/deeds/carryOut'

/** What the form offers. Throws the reason if it can't be opened. */
export async function readPartnerOptions(currentFactoryId: number) {
  const options = await getFactoryPartnerOptions()
  if (!options.can_manage_factory || !options.can_offer_external_service) {
    throw new Error('只有具备对外代洗能力的工厂负责人可建立合作')
  }
  const factories = options.factories.filter(({ status }) => status === 1)
  const factory = factories.find(({ id }) => id === currentFactoryId) ?? factories[0]
  const plan = plansOf(options, factory?.id)[0]
  if (!factory || !plan) throw new Error('请先启用工厂并配置价格方案')
  return { options, factories, factory_id: factory.id, price_plan_id: plan.id }
}
export type PartnerStart = Awaited<ReturnType<typeof readPartnerOptions>>

const plansOf = ({ price_plans }: FactoryPartnerOptions, factoryId = 0) =>
  price_plans.filter(({ factory_id, status }) => factory_id === factoryId && status === 1)

/** A store of another site becomes a partner; for one opening of the dialog. */
export function useNewPartner(start: PartnerStart, added: () => void) {
  const form = reactive({
    factory_id: start.factory_id,
    price_plan_id: start.price_plan_id as number | undefined,
    client_site_id: undefined as number | undefined,
    client_store_id: undefined as number | undefined,
    partner_code: '',
    balance_warning_amount: '0.00',
  })
  const plans = computed(() => plansOf(start.options, form.factory_id))
  const failure = ref('')

  const verified = shallowRef<{ client_site_name: string; client_store_name: string }>()
  const verifying = ref(false)
  const ids = computed(() => ({ siteId: form.client_site_id ?? 0, storeId: form.client_store_id ?? 0 }))
  watch(
    ids,
    () => {
      verified.value = undefined
      failure.value = ''
    },
    { flush: 'sync' },
  )

  async function verify(): Promise<void> {
    const asked = ids.value
    if (verifying.value || !asked.siteId || !asked.storeId) return
    verifying.value = true
    failure.value = ''
    verified.value = undefined
    try {
      const store = await resolveFactoryPartnerClientStore(asked.siteId, asked.storeId)
      if (ids.value === asked) verified.value = store
    } catch (error) {
      // If other ids were typed meanwhile, this failure isn't about them.
      if (ids.value === asked) failure.value = errorText(error, '门店核验失败')
    } finally {
      verifying.value = false
    }
  }

  function complaint(): string {
    if (!plans.value.some(({ id }) => id === form.price_plan_id)) return '请选择有效工厂和价格方案'
    if (!verified.value) return '请先核验合作门店'
    if (form.partner_code && !/^[a-z\d][a-z\d_-]*$/i.test(form.partner_code)) return '合作编码格式不正确'
    if (!/^\d{1,10}(\.\d{1,2})?$/.test(form.balance_warning_amount)) return '余额预警请输入非负金额，最多两位小数'
    return ''
  }

  /** Pressing again after a lost answer does no harm: the back-end refuses a second partnership with the same store. */
  async function save(): Promise<boolean> {
    failure.value = complaint()
    const store = verified.value
    if (failure.value || !store) return false
    const { siteId, storeId } = ids.value
    const partnership = {
      ...form,
      client_site_id: siteId,
      client_store_id: storeId,
      price_plan_id: form.price_plan_id ?? 0,
      status: 1,
      start_time: null,
      end_time: null,
      remark: '',
    }
    return carryOut({
      act: () => addFactoryPartner(partnership),
      done: '合作门店已建立，请配置服务映射',
      failure: '建立合作失败',
      name: `新增合作门店“${store.client_store_name}”`,
      show: text => (failure.value = text),
      reload: added,
    })
  }

  function chooseFactory(id: number): void {
    form.factory_id = id
    form.price_plan_id = undefined
  }

  return reactive({ form, plans, failure, verified, verifying, ids, chooseFactory, verify, save })
}
