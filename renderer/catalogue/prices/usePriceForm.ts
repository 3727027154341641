import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import { getPricePage, type PriceRule, saveVariantPrices, type ServiceVariant } from '../../api/catalogue'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmed } from '../../common/deeds/confirmThen'
import { inTurn } from '../../common/deeds/inTurn'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'
import { useLeaveQuestion } from '../../common/deeds/useLeaveQuestion'
import { allRows } from '../../common/lists/allRows'
import {
  isEdited,
  isPrice,
  makeWashPlan,
  planKey,
  pricesToSave,
  type Rules,
  sortWashPlans,
  variantPriceRow,
  type VariantPriceRow,
  type WashPlan,
} from './priceMatrix'
import type { Prices } from './usePrices'
import { useVariants } from './useVariants'

/**
 * Why the dialog opens: to edit a rule (`edited`), to give a store its own price in place of an inherited one
 * (`inherited`), or, with neither, to add prices.
 */
export interface PriceOpening {
  edited?: PriceRule
  inherited?: PriceRule
}

/** All price rules of a service: those of the scope itself, or all that apply in a store. */
const allPriceRows = (serviceId: number, storeId: number, isEffective: boolean): Promise<PriceRule[]> =>
  allRows(page =>
    getPricePage({
      ...page,
      service_item_id: serviceId,
      store_id: isEffective ? '' : storeId,
      effective_store_id: isEffective ? storeId : 0,
      status: '',
    }),
  )

/** The prices of one service in one scope, a wash plan at a time. */
export function usePriceForm(prices: Prices, { edited, inherited }: PriceOpening) {
  const opened = edited ?? inherited
  const newScope = prices.scope || (prices.managesSite ? 0 : (prices.stores[0]?.id ?? 0))
  const form = reactive({
    store_id: edited ? edited.store_id : inherited ? inherited.effective_store_id || Number(prices.scope) : newScope,
    service_item_id: opened?.service_item_id ?? prices.serviceId,
  })
  const sells = ref(false)

  const rules = shallowRef<Rules>({ own: [], effective: [] })
  const hasPrices = ref(!!opened || prices.list.total > 0)
  const plans = shallowRef<WashPlan[]>([])
  const activeKey = ref('')
  const plan = computed(() => plans.value.find(({ key }) => key === activeKey.value))
  const rows = ref<VariantPriceRow[]>([])
  const adder = reactive({
    isOpen: false,
    methodId: undefined as number | undefined,
    levelId: undefined as number | undefined,
  })

  const { loading, latest } = useLatest()
  const failure = ref('')
  const saving = ref(false)
  /** Whether a save got no answer, so that the stored rules may differ from those that were read. */
  let isOutdated = false
  /** Id of the rule that is being edited; 0 once it was deleted. */
  let editingId = edited?.id ?? 0

  const mayWrite = (hasOwnRule: boolean) => prices.can(hasOwnRule ? 'edit' : 'add')
  const rowOf = (variant: ServiceVariant, of: WashPlan) =>
    variantPriceRow(variant, of, rules.value, form.store_id, mayWrite)
  const variants = useVariants(prices, {
    form,
    rows,
    added(variant) {
      if (plan.value) rows.value.push({ ...rowOf(variant, plan.value), selected: prices.can('add'), shown: {} })
    },
    canAdd: () => !saving.value && !loading.value && !failure.value && !!plan.value && !plan.value.legacy,
    savesOrLoads: () => saving.value || loading.value,
    removed(variantId) {
      rows.value = rows.value.filter(({ variant_id }) => variant_id !== variantId)
      const isOther = (rule: PriceRule) => rule.variant_id !== variantId
      rules.value = { own: rules.value.own.filter(isOther), effective: rules.value.effective.filter(isOther) }
      reloadList()
    },
  })
  const busy = computed(() => saving.value || variants.busy)
  /** Reads the first page of the list. If it is shown already, it stays scrolled where it was. */
  const reloadList = () => void prices.list.load(prices.list.page > 1 ? 1 : undefined)
  const optionsOf = () => prices.options.data ?? { wash_methods: [], service_levels: [] }

  async function readRules(): Promise<Rules> {
    const { store_id, service_item_id } = form
    const [own, effective] = await Promise.all([
      allPriceRows(service_item_id, store_id, false),
      store_id ? allPriceRows(service_item_id, store_id, true) : [],
    ])
    if (!own.some(({ id }) => id === editingId)) editingId = 0
    return { own, effective }
  }

  /** Reads the rules, and shows the wanted wash plan if there is one. */
  async function load(wanted = ''): Promise<void> {
    failure.value = ''
    rows.value = []
    plans.value = []
    Object.assign(adder, { isOpen: false, methodId: undefined, levelId: undefined })
    isOutdated = false
    try {
      const answer = await latest(readRules)
      if (!answer) return
      const all = [...answer.own, ...answer.effective]
      rules.value = answer
      hasPrices.value = all.length > 0
      sells.value = form.store_id > 0 && variants.maySellInStores
      const found = new Map(all.map(rule => [planKey(rule), rule]))
      plans.value = sortWashPlans(
        optionsOf(),
        [...found.values()].map(rule => makeWashPlan(optionsOf(), rule.wash_method_id, rule.service_level_id)),
      )
      const usual = all.find(
        rule => rule.is_default === 1 && rule.status === 1 && rule.wash_method_id > 0 && rule.service_level_id > 0,
      )
      applyPlan(found.has(wanted) ? wanted : usual ? planKey(usual) : (plans.value[0]?.key ?? ''))
    } catch (error) {
      failure.value = errorText(error, '规格价格加载失败，请重新打开')
    }
  }
  void load(opened && planKey(opened))

  function applyPlan(key: string): void {
    activeKey.value = key
    const current = plan.value
    rows.value = current ? variants.list().map(variant => rowOf(variant, current)) : []
  }

  const isChanged = () => rows.value.some(isEdited)

  /** Saves the variants' names, and asks before typed prices are given up. Tells whether the plan may be left. */
  async function confirmPlanSwitch(): Promise<boolean> {
    if (loading.value || busy.value || !(await variants.saveNames())) return false
    return (
      !isChanged() ||
      confirmed({
        title: '切换洗护方案',
        text: '当前方案的价格尚未保存，切换将放弃这些价格修改。',
        yes: '放弃并切换',
        no: '继续编辑',
        danger: true,
      })
    )
  }

  async function switchWashPlan(key: string): Promise<void> {
    const chosen = plans.value.find(one => one.key === key)
    if (chosen && key !== activeKey.value && (await confirmPlanSwitch())) await showPlan(chosen)
  }

  async function showPlan(shown: WashPlan): Promise<void> {
    if (isOutdated) {
      await load()
      if (loading.value || failure.value) return
    }
    if (!plans.value.some(({ key }) => key === shown.key)) {
      plans.value = sortWashPlans(optionsOf(), [...plans.value, shown])
    }
    applyPlan(shown.key)
  }

  /** Changes to another store or service. Asks first if prices are unsaved. */
  async function changeContext(change: Partial<typeof form>): Promise<void> {
    if (plan.value && !(await confirmPlanSwitch())) return
    Object.assign(form, change)
    await load()
  }

  async function addWashPlan(): Promise<void> {
    if (loading.value || failure.value || busy.value || !prices.can('add')) return
    const { wash_methods, service_levels } = optionsOf()
    const method = wash_methods.find(({ id, status }) => id === adder.methodId && status !== 0)
    const level = service_levels.find(({ id, status }) => id === adder.levelId && status !== 0)
    if (!method || !level) {
      ElMessage.warning('请选择已启用的洗护方式和服务等级')
      return
    }
    const added = makeWashPlan(optionsOf(), method.id, level.id)
    if (added.key !== activeKey.value) {
      if (!(await confirmPlanSwitch())) return
      await showPlan(added)
    }
    adder.isOpen = false
  }

  const canWriteVariant = ({ id }: VariantPriceRow) =>
    !variants.removingId && !!plan.value && !plan.value.legacy && mayWrite(id !== 0)
  const ticked = computed(() => rows.value.filter(({ selected }) => selected))

  function complaint(): string | undefined {
    if (!form.store_id && !prices.managesSite) return '请选择价格范围'
    if (!form.service_item_id) return '请选择服务项目'
    if (!ticked.value.length) return '请至少填写并勾选一个规格'
    for (const row of ticked.value) {
      if (!canWriteVariant(row)) return '当前账号无权保存部分规格价格'
      if (!isPrice(row.price) || (row.original_price && !isPrice(row.original_price))) {
        return `${row.variant_name}：请输入最多两位小数的非负金额`
      }
    }
    return undefined
  }

  async function save(): Promise<boolean> {
    if (saving.value || variants.adding || variants.removingId || loading.value || failure.value) return false
    if (!plan.value || plan.value.legacy) {
      ElMessage.warning('请先选择明确的洗护方案')
      return false
    }
    const { key, methodId, levelId, label } = plan.value
    if (!(await variants.saveNames())) return false
    const text = complaint()
    if (text) {
      ElMessage.warning(text)
      return false
    }
    const store = prices.stores.find(({ id }) => id === form.store_id)
    return carryOut({
      act: () =>
        inTurn(`prices of service ${form.service_item_id} in store ${form.store_id}`, readRules, async now => {
          const variants = pricesToSave(rows.value, key, now)
          const batch = {
            ...form,
            enable_store_variants: sells.value ? 1 : 0,
            wash_method_id: methodId,
            service_level_id: levelId,
            variants,
          }
          if (variants.length) await saveVariantPrices(batch, editingId)
          return variants.length
        }),
      done: count => `已保存 ${count} 个规格价格`,
      failure: '保存失败，全部规格均未保存',
      name: `保存“${variants.serviceName()}”的价格（${store?.store_name ?? '商户统一价'} · ${label}）`,
      busy: saving,
      reload() {
        isOutdated = true
        reloadList()
      },
    })
  }

  const isUnsaved = () => isChanged() || variants.hasUnsavedNames()
  useLeaveQuestion(() => (isUnsaved() ? '价格或规格名称尚未保存。' : ''))

  /** Called when Escape or the cross is to close the dialog. */
  async function closePriceForm(close: () => void): Promise<void> {
    if (busy.value) return
    const question = {
      title: '关闭价格编辑',
      text: '价格或规格名称尚未保存，关闭将放弃这些修改。',
      yes: '放弃并关闭',
      no: '继续编辑',
      danger: true,
    }
    if (!isUnsaved() || (await confirmed(question))) return close()
    // A changed name is saved when its field is left, and the question has taken the cursor from there.
    await variants.saveNames()
  }

  return reactive({
    isLocked: !!edited,
    title: computed(() => (!hasPrices.value ? '添加服务价格' : inherited ? '设置本店规格价格' : '维护规格价格')),
    form,
    sells,
    hasPrices,
    plans,
    activeKey,
    plan,
    rows,
    ticked,
    adder,
    loading,
    failure,
    saving,
    busy,
    variants,
    canWriteVariant,
    switchWashPlan,
    changeContext,
    addWashPlan,
    save,
    closePriceForm,
  })
}

export type PriceForm = ReturnType<typeof usePriceForm>
