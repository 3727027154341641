import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  addFactoryPartner,
  type FactoryCustomerStore,
  type FactoryPartnerOptions,
  getFactoryCustomerOverview,
  getFactoryPartnerOptions,
  resolveFactoryPartnerClientStore,
} from '../../api/partnerships'
import { errorText } from '../../common/values/errorText'
import { forget, remind } from '../../common/reminders/remind'
import { repeatableWrite } from '../../common/deeds/actOrFind'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { isRefusal } from '../../core/client'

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

  const write = repeatableWrite()
  /** By factory, the partnerships that it had before the first try: none of them is the new one. */
  const former = new Map<number, Set<number>>()
  const isLeft = useIsLeft()
  let isInDoubt = false
  async function save(): Promise<boolean> {
    failure.value = complaint()
    const store = verified.value
    if (failure.value || !store) return false
    const { siteId, storeId } = ids.value
    const sent = {
      ...form,
      client_site_id: siteId,
      client_store_id: storeId,
      price_plan_id: form.price_plan_id ?? 0,
      status: 1,
      start_time: null,
      end_time: null,
      remark: '',
    }
    const readCustomers = async () => (await getFactoryCustomerOverview(sent.factory_id)).rows
    const name = `新增合作门店“${store.client_store_name}”`
    forget(name)
    try {
      const known =
        former.get(sent.factory_id) ??
        new Set((await readCustomers()).flatMap(({ stores }) => stores.map(({ partner_id }) => partner_id)))
      former.set(sent.factory_id, known)
      await write(
        () => addFactoryPartner(sent),
        async () => {
          const stores = (await readCustomers()).find(({ site_id }) => site_id === siteId)?.stores ?? []
          const isThis = ({ partner_id, store_name, partner_code }: FactoryCustomerStore) =>
            !known.has(partner_id) && store_name === store.client_store_name && partner_code === sent.partner_code
          return stores.find(isThis)?.partner_id
        },
        // The overview doesn't tell the price plan, so a partner that is found counts only if every try has sent the
        // same.
        sent,
      )
    } catch (error) {
      failure.value = errorText(error, '建立合作失败')
      if (isLeft()) remind(`${name}：${failure.value}`, { type: 'error', about: name })
      if (!isRefusal(error)) {
        isInDoubt = true
        added()
      }
      return false
    }
    ElMessage.success('合作门店已建立，请配置服务映射')
    added()
    return true
  }

  function chooseFactory(id: number): void {
    form.factory_id = id
    form.price_plan_id = undefined
  }

  /** A save without an answer may have succeeded since the list was last read, so it is read again. */
  const close = () => void (isInDoubt && added())

  return reactive({ form, plans, failure, verified, verifying, ids, chooseFactory, verify, save, close })
}
