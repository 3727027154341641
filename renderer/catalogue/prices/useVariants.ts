import { ElMessage } from 'element-plus'
import { computed, reactive, type Ref, ref } from 'vue'
import {
  appendServiceVariant,
  getPriceOptions,
  removeServiceVariant,
  renameServiceVariant,
  type ServiceVariant,
} from '../../api/catalogue'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmed } from '../../common/deeds/confirmThen'
import { errorText } from '../../common/values/errorText'
import { repeatableWrite } from '../../common/deeds/actOrFind'
import { usePermissionStore } from '../../core/usePermissionStore'
import type { VariantPriceRow } from './priceMatrix'
import type { Prices } from './usePrices'

interface PriceDialog {
  form: { store_id: number; service_item_id: number }
  rows: Ref<VariantPriceRow[]>
  added: (variant: ServiceVariant) => void
  canAdd: () => boolean
  savesOrLoads: () => boolean
  removed: (variantId: number) => void
}

/** The variants of the dialog's service. Each change is stored at once, whatever becomes of the prices. */
export function useVariants(prices: Prices, { form, rows, added, canAdd, savesOrLoads, removed }: PriceDialog) {
  const { hasPermission } = usePermissionStore()
  const canChange = hasPermission('laundry_service_item_edit')
  const maySellInStores = hasPermission('laundry_store_service_edit')

  const adding = ref(false)
  const removingId = ref(0)
  const pendingNames = ref(0)
  const busy = computed(() => adding.value || removingId.value > 0 || pendingNames.value > 0)
  const adder = reactive({ isOpen: false, name: '', isSold: true })

  /**
   * One for the whole dialog: if a try gets no answer and can't be looked up either, the next one finds what it has
   * done.
   */
  const write = repeatableWrite()

  const serviceName = () =>
    prices.options.data?.service_items.find(({ id }) => id === form.service_item_id)?.service_name
  const isOfService = (variant: ServiceVariant) => variant.service_item_id === form.service_item_id
  const list = () => (prices.options.data?.variants ?? []).filter(isOfService)
  const setAll = (change: (variants: ServiceVariant[]) => ServiceVariant[]) => {
    const { data } = prices.options
    if (data) prices.options.data = { ...data, variants: change(data.variants) }
  }

  /** The variants as they are stored, to find out what a write without an answer has done. */
  const stored = async () => (await getPriceOptions()).variants.filter(isOfService)

  async function addVariant(): Promise<void> {
    if (busy.value || !canAdd() || !canChange) return
    const name = adder.name.trim()
    const known = list()
    const refusal = nameComplaint(name, 0)
    if (refusal) {
      ElMessage.warning(refusal)
      return
    }
    const storeId = form.store_id > 0 && adder.isSold && maySellInStores ? form.store_id : 0
    await carryOut({
      act: async () => {
        let isSold = storeId > 0
        const variant = await write(
          () => appendServiceVariant(form.service_item_id, name, storeId),
          async () => {
            // The variant that is found may be a colleague's, and the back-end doesn't list the stores that sell it.
            isSold = false
            return (await stored()).find(one => one.variant_name === name && !known.some(({ id }) => id === one.id))
          },
        )
        setAll(all => [...all, variant])
        added(variant)
        adder.name = ''
        return isSold
      },
      done: isSold => (isSold ? '规格已添加并设为本店可售，请填写价格' : '规格已添加，请填写价格并确认门店可售配置'),
      failure: '添加规格失败',
      name: `添加“${serviceName()}”的规格“${name}”`,
      busy: adding,
    })
  }

  function nameComplaint(name: string, variantId: number): string {
    if (!name) return '请输入规格名称'
    return list().some(one => one.id !== variantId && one.variant_name === name) ? '该服务项目已存在同名规格' : ''
  }

  /** A stored name may have blanks around it. They are no edit. */
  const isUnsaved = (row: VariantPriceRow) => row.name_draft.trim() !== row.variant_name.trim() || row.name_error !== ''

  /** Names are saved one after the other, in the order in which they were changed. */
  let queue: Promise<unknown> = Promise.resolve()

  async function saveVariantName(row: VariantPriceRow): Promise<boolean> {
    if (removingId.value) return false
    if (!isUnsaved(row)) return true
    const name = row.name_draft.trim()
    pendingNames.value++
    const run = queue.then(() => rename(row, name)).finally(() => pendingNames.value--)
    queue = run
    return run
  }

  async function rename(row: VariantPriceRow, name: string): Promise<boolean> {
    if (!canChange) return false
    const { variant_id } = row
    row.name_error = nameComplaint(name, variant_id)
    if (row.name_error) return false
    if (name === row.variant_name) return true
    try {
      const { variant_name } = await write(
        () => renameServiceVariant(form.service_item_id, variant_id, name),
        async () => (await stored()).find(one => one.id === variant_id && one.variant_name === name),
      )
      setAll(all => all.map(one => (one.id === variant_id ? { ...one, variant_name } : one)))
      if (row.name_draft.trim() === name) row.name_draft = variant_name
      row.variant_name = variant_name
      prices.list.rows = prices.list.rows.map(rule =>
        rule.variant_id === variant_id ? { ...rule, variant_name } : rule,
      )
      return true
    } catch (error) {
      row.name_error = errorText(error, '规格名称保存失败，请重试')
      return false
    }
  }

  /** Saves all changed names, and tells whether that succeeded. */
  async function saveNames(): Promise<boolean> {
    await queue
    for (const row of rows.value) if (isUnsaved(row) && !(await saveVariantName(row))) return false
    return true
  }

  /** The last enabled variant can't be removed. */
  const canRemoveVariant = ({ variant_status }: VariantPriceRow) =>
    canChange && (variant_status !== 1 || list().filter(({ status }) => status === 1).length > 1)

  async function removeVariant(row: VariantPriceRow): Promise<void> {
    if (busy.value || savesOrLoads() || !canRemoveVariant(row)) return
    const { variant_id, variant_name } = row
    removingId.value = variant_id
    const isMeant = await confirmed({
      title: '删除规格及配置',
      text: `确认删除“${variant_name}”规格？将同时删除该规格在当前商户所有门店、所有洗护方案下的价格和可售配置。已有订单记录时不能删除。`,
      yes: '删除规格及配置',
      no: '取消',
      danger: true,
    })
    if (isMeant) {
      await carryOut({
        act: async () => {
          await write<unknown>(
            () => removeServiceVariant(form.service_item_id, variant_id),
            async () => !(await stored()).some(({ id }) => id === variant_id) || undefined,
          )
          setAll(all => all.filter(({ id }) => id !== variant_id))
          removed(variant_id)
        },
        done: '规格已删除',
        failure: '删除规格失败',
        name: `删除“${serviceName()}”的规格“${variant_name}”`,
      })
    }
    removingId.value = 0
  }

  return reactive({
    canChange,
    maySellInStores,
    adder,
    adding,
    removingId,
    renaming: computed(() => pendingNames.value > 0),
    busy,
    serviceName,
    list,
    addVariant,
    saveVariantName,
    saveNames,
    hasUnsavedNames: () => rows.value.some(isUnsaved),
    canRemoveVariant,
    removeVariant,
  })
}

export type Variants = ReturnType<typeof useVariants>
