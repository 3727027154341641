import { computed, reactive, ref, shallowRef } from 'vue'
import {
  deleteFactoryPriceItem,
  getFactoryPriceItems,
  getFactoryPricePlans,
  type FactoryPriceItem,
  type FactoryPriceOptions,
  type FactoryPricePlan,
} from '../../api/pricePlans'
import { allRows } from '../../common/lists/allRows'
import { confirmThen } from '../../common/deeds/confirmThen'
import { useLoaded } from '../../common/useLoaded'
import type { PageQuery } from '../../common/lists/usePagedList'
import { priceTree } from '../priceTree'
import { failure } from '../../common/values/failure'

/** The prices of one plan, for one opening of its drawer. */
export function usePlanPrices(
  plan: FactoryPricePlan,
  options: () => FactoryPriceOptions | undefined,
  changed: () => void,
) {
  const items = useLoaded(() => getFactoryPriceItems(plan.id), failure)
  const prices = computed(() => items.data ?? [])
  /** Other plans of the factory, from which an empty plan can copy its prices. */
  const sources = shallowRef<FactoryPricePlan[]>([])
  // Also after a failure: the next try may show that the plan is empty.
  void items.load().then(() => (prices.value.length ? undefined : findSources()))

  async function findSources(): Promise<void> {
    const getPage = (page: PageQuery) => getFactoryPricePlans({ factory_id: plan.factory_id, keyword: '', ...page })
    const plans = await allRows(getPage).catch(() => [])
    sources.value = plans.filter(({ id, item_count }) => id !== plan.id && Number(item_count) > 0)
  }

  const categories = computed(() => {
    const names = new Map(options()?.service_categories.map(({ id, category_name }) => [id, category_name]))
    return new Map(
      options()?.service_items.map(({ id, category_id }) => [
        Number(id),
        { id: Number(category_id ?? 0), name: names.get(category_id) ?? '未分类' },
      ]),
    )
  })
  const categoryOf = ({ service_item_id }: FactoryPriceItem) =>
    categories.value.get(Number(service_item_id)) ?? { id: 0, name: '未分类' }

  const keyword = ref('')
  const needle = computed(() => keyword.value.trim().toLowerCase())
  /** The texts in which the search looks, put together once for all prices. */
  const texts = computed(() =>
    prices.value.map(item =>
      [
        item.variant_name,
        item.service_name,
        item.service_code,
        item.wash_method_name,
        item.service_level_name,
        categoryOf(item).name,
      ]
        .map(text => (text ?? '').toLowerCase())
        .join('\n'),
    ),
  )
  const found = computed(() => prices.value.filter((_, at) => texts.value[at]?.includes(needle.value)))
  const rows = computed(() =>
    priceTree(found.value, item => ({
      category: categoryOf(item).id,
      categoryName: categoryOf(item).name,
      service: Number(item.service_item_id),
      serviceName: item.service_name,
      code: item.service_code,
    })),
  )

  /** The list of plans shows how many prices each has, so it is told, too. */
  function reload(): Promise<void> {
    changed()
    return items.load()
  }

  const remove = (item: FactoryPriceItem) =>
    confirmThen({
      title: '删除价格明细',
      text: `删除“${item.service_name} / ${item.wash_method_name} / ${item.service_level_name}”的结算价？有加工历史的价格不能删除。`,
      yes: '确认删除',
      danger: true,
      act: () => deleteFactoryPriceItem(plan.id, item.id),
      done: '价格明细已删除',
      failure,
      name: `删除“${item.service_name}”的结算价`,
      reload,
    })

  return reactive({
    items,
    sources,
    keyword,
    isFiltered: computed(() => needle.value !== ''),
    count: computed(() => prices.value.length),
    foundCount: computed(() => found.value.length),
    rows,
    reload,
    remove,
  })
}
