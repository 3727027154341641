import { computed, ref, shallowRef } from 'vue'
import type { AttributeType, CatalogPriceRule, CatalogService, EligibleEntitlement } from '../api/catalogue'
import { randomId } from '../common/deeds/requestNumber'
import { emptyAttributeSelections, makeItem, type BasketItem } from './basket'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import {
  dialogAttributeGroups,
  firstRule,
  ruleOptions,
  ruleWith,
  sameRule,
  toggledAttribute,
  type Dimension,
} from './garmentChoice'
import { itemTotalCents } from './pricing'
import { useEntitlementChoice } from './useEntitlementChoice'

export type DrawerTab = 'service' | 'entitlement' | 'extras'

export interface ItemDialogOptions {
  /** The position in the basket of the garment to edit. */
  index?: number
  initialTab?: DrawerTab
  /** A garment of which one more is added. */
  matchingItem?: BasketItem
}

const withToggled = <T>(list: Iterable<T>, value: T): T[] => {
  const all = [...list]
  return all.includes(value) ? all.filter(other => other !== value) : [...all, value]
}

/** A garment while the clerk chooses its details. Nothing reaches the basket before it is saved. */
export function useServiceDrawer(state: CounterState, messages: Pick<CounterMessages, 'showWarning' | 'tell'>) {
  const itemDialog = ref(false)
  const tab = ref<DrawerTab>('service')
  const dialogService = shallowRef<CatalogService | null>(null)
  const editedItem = shallowRef<BasketItem | null>(null)
  const addingMatchingItem = ref(false)
  const selectedVariantId = ref(0)
  const selectedRule = shallowRef<CatalogPriceRule | null>(null)
  const selectedExtraIds = shallowRef<readonly number[]>([])
  const selectedAttributeIds = shallowRef(emptyAttributeSelections())
  const expandedAttributeGroups = shallowRef<ReadonlySet<AttributeType>>(new Set())
  const editingRemark = ref('')
  const garmentColorError = ref(false)
  const { startEntitlement, loadEntitlements, ...entitlements } = useEntitlementChoice({
    onFailure: text => messages.tell('error', text),
    // The back-end doesn't know yet what the order's other garments take, and would refuse them all at the payment.
    usesTaken: ({ id }) =>
      state.items.value
        .filter(({ key, entitlement }) => key !== editedItem.value?.key && entitlement?.id === id)
        .reduce((taken, { entitlement }) => taken + (entitlement?.consume_quantity ?? 0), 0),
  })
  const { selectedEntitlement } = entitlements

  const variant = computed(() => dialogService.value?.variants.find(({ id }) => id === selectedVariantId.value) ?? null)
  const cells = computed(() => variant.value?.price_matrix ?? [])
  const serviceLevels = computed(() => ruleOptions(cells.value, 'service_level', '默认等级'))
  const washMethods = computed(() => ruleOptions(cells.value, 'wash_method', '默认洗护'))
  const selectedExtras = computed(
    () => dialogService.value?.extras.filter(({ id }) => selectedExtraIds.value.includes(id)) ?? [],
  )
  const attributes = computed(() => state.catalogue.value.attributes)
  const attributeGroups = computed(() =>
    dialogAttributeGroups(attributes.value, selectedAttributeIds.value, expandedAttributeGroups.value),
  )
  /** Only for a new garment: one that is edited may lose its colour. */
  const requiresGarmentColor = computed(
    () => !editedItem.value && attributeGroups.value.some(({ type }) => type === 'color'),
  )
  const dialogTotalCents = computed(() =>
    selectedRule.value
      ? itemTotalCents({
          rule: selectedRule.value,
          extras: selectedExtras.value,
          entitlement: selectedEntitlement.value,
        })
      : 0,
  )
  const dialogSelectionText = computed(() =>
    [
      dialogService.value?.service_name,
      selectedRule.value?.service_level_name,
      selectedRule.value?.wash_method_name,
      ...selectedExtras.value.map(({ extra_name }) => extra_name),
      ...attributes.value
        .filter(({ attr_type, id }) => selectedAttributeIds.value[attr_type].includes(id))
        .map(({ attr_name }) => attr_name),
    ]
      .filter(Boolean)
      .join(' / '),
  )
  const serviceDialogTitle = computed(() => {
    if (tab.value === 'entitlement') return '选择卡项权益'
    if (editedItem.value) return '编辑服务项目'
    return addingMatchingItem.value ? '添加同款' : '选择服务项目'
  })

  function openItemDialog(service: CatalogService, options: ItemDialogOptions = {}): void {
    const { index = -1, initialTab = 'service', matchingItem } = options
    const edited = state.items.value[index] ?? null
    const source = edited ?? matchingItem
    const sourceVariant = source && service.variants.find(({ id }) => id === source.variantId)
    const sourceRule = source && sourceVariant?.price_matrix.find(sameRule(source.rule))
    if (matchingItem && !(sourceVariant?.default_price && sourceRule)) {
      return messages.showWarning('同款衣物的服务配置已变更，请从服务列表重新选择')
    }
    const opened = sourceVariant ?? service.variants.find(({ default_price }) => default_price)
    if (!opened) return

    dialogService.value = service
    editedItem.value = edited
    addingMatchingItem.value = matchingItem !== undefined
    selectedVariantId.value = opened.id
    // If the price of an edited garment has left the catalogue, the first one of its variant takes its place.
    selectedRule.value = sourceRule ?? (sourceVariant ? opened.price_matrix[0] : firstRule(opened)) ?? null
    selectedExtraIds.value = edited?.extras.map(({ id }) => id) ?? []
    selectedAttributeIds.value = edited?.attributes ?? emptyAttributeSelections()
    if (!source) chooseBlack()
    startEntitlement(edited?.entitlement ?? null)
    editingRemark.value = edited?.remark ?? ''
    garmentColorError.value = false
    expandedAttributeGroups.value = new Set()
    tab.value = initialTab
    itemDialog.value = true
    void loadDialogEntitlements()
  }

  /** Black is chosen in advance, since most garments are black. */
  function chooseBlack(): void {
    const black = attributes.value.find(({ attr_type, attr_name }) => attr_type === 'color' && attr_name === '黑色')
    if (black) selectedAttributeIds.value = { ...selectedAttributeIds.value, color: [black.id] }
  }

  function selectVariant(id: number): void {
    const chosen = dialogService.value?.variants.find(variant => variant.id === id)
    // Pressing the chosen variant again keeps the rest.
    if (!chosen?.default_price || id === selectedVariantId.value) return
    const wasChosen = variant.value && selectedRule.value !== firstRule(variant.value)
    const before = wasChosen ? selectedRule.value : null
    selectedVariantId.value = id
    selectedRule.value = firstRule(chosen) ?? null
    tellPlanChange(before)
    startEntitlement(null)
    void loadDialogEntitlements()
  }

  function selectRuleDimension(dimension: Dimension, id: number): void {
    const before = selectedRule.value
    const found = before && ruleWith(cells.value, before, dimension, id)
    if (!found) return
    selectedRule.value = found
    tellPlanChange(before, dimension)
    void loadDialogEntitlements()
  }

  /**
   * Tells what has changed beside the dimension that was pressed: not every method is offered at every level and for
   * every variant. A coat that is to be washed by hand would be dry-cleaned without anybody noticing.
   */
  function tellPlanChange(before: CatalogPriceRule | null, pressed?: Dimension): void {
    const now = selectedRule.value
    if (!before || !now) return
    const isOther = (dimension: Dimension) =>
      dimension !== pressed && now[`${dimension}_id`] !== before[`${dimension}_id`]
    const changes = [
      isOther('service_level') && `服务等级已改为“${now.service_level_name || '默认等级'}”`,
      isOther('wash_method') && `洗护方式已改为“${now.wash_method_name || '默认洗护'}”`,
    ].filter(Boolean)
    if (changes.length) messages.showWarning(changes.join('，'))
  }

  function toggleExtra(id: number): void {
    selectedExtraIds.value = withToggled(selectedExtraIds.value, id)
    void loadDialogEntitlements()
  }

  function toggleAttribute(type: AttributeType, id: number, multiple: boolean): void {
    selectedAttributeIds.value = toggledAttribute(selectedAttributeIds.value, type, id, multiple)
    if (selectedAttributeIds.value.color.length) garmentColorError.value = false
  }

  function toggleAttributeGroup(type: AttributeType): void {
    expandedAttributeGroups.value = new Set(withToggled(expandedAttributeGroups.value, type))
  }

  function loadDialogEntitlements(): Promise<void> {
    const [service, rule] = [dialogService.value, selectedRule.value]
    if (!service || !rule || !state.memberId.value || !state.selectedStoreId.value) return loadEntitlements(null)
    return loadEntitlements({
      store_id: state.selectedStoreId.value,
      member_id: state.memberId.value,
      service_item_id: service.id,
      wash_method_id: rule.wash_method_id,
      service_level_id: rule.service_level_id,
      has_extra: selectedExtraIds.value.length ? 1 : 0,
    })
  }

  /** Without the colour it needs, the garment isn't saved and `garmentColorError` is set. */
  function saveItem(): void {
    const service = dialogService.value
    // The second click of a double click comes while the drawer is closing, and adds nothing.
    if (!itemDialog.value || !service || !variant.value || !selectedRule.value) return
    if (requiresGarmentColor.value && !selectedAttributeIds.value.color.length) {
      garmentColorError.value = true
      tab.value = 'service'
      return
    }
    const made = makeItem(service, variant.value, selectedRule.value, selectedExtras.value, selectedAttributeIds.value)
    const before = editedItem.value
    const item: BasketItem = {
      ...made,
      key: before?.key ?? made.key,
      remark: editingRemark.value,
      entitlement: selectedEntitlement.value,
      entitlementRedemptionKey: redemptionKey(before, selectedEntitlement.value),
    }
    if (before) state.items.value = state.items.value.map(other => (other.key === item.key ? item : other))
    else {
      state.items.value = [...state.items.value, item]
      messages.tell('success', `已添加${service.service_name}`)
    }
    itemDialog.value = false
  }

  return {
    itemDialog,
    tab,
    serviceDialogTitle,
    dialogService,
    editedItem,
    variant,
    selectedRule,
    serviceLevels,
    washMethods,
    selectedExtraIds,
    selectedExtras,
    selectedAttributeIds,
    attributeGroups,
    requiresGarmentColor,
    garmentColorError,
    editingRemark,
    ...entitlements,
    dialogTotalCents,
    dialogSelectionText,
    openItemDialog,
    selectVariant,
    selectServiceLevel: (id: number) => selectRuleDimension('service_level', id),
    selectWashMethod: (id: number) => selectRuleDimension('wash_method', id),
    toggleExtra,
    toggleAttribute,
    toggleAttributeGroup,
    saveItem,
  }
}

/** A garment keeps its key as long as it redeems the same card. */
function redemptionKey(before: BasketItem | null, entitlement: EligibleEntitlement | null): string {
  if (!entitlement) return ''
  return (before?.entitlement?.id === entitlement.id && before.entitlementRedemptionKey) || randomId()
}
