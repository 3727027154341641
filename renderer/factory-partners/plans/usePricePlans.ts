import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  deleteFactoryPricePlan,
  getFactoryPriceOptions,
  getFactoryPricePlans,
  type FactoryPricePlan,
} from '../../api/pricePlans'
import { confirmThen } from '../../common/deeds/confirmThen'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { failure } from '../../common/values/failure'

/** The price plans of the factory in view, and what of them is open. */
export function usePricePlans(factoryId: () => number) {
  const options = useLoaded(getFactoryPriceOptions, failure)
  const keyword = ref('')
  const list = usePagedList(query => getFactoryPricePlans({ factory_id: factoryId(), ...query }), {
    limit: 10,
    failure,
    filters: () => ({ keyword: keyword.value.trim() }),
  })
  /** The plan whose prices are shown. */
  const priced = shallowRef<FactoryPricePlan | null>(null)
  const edited = shallowRef<{ plan: FactoryPricePlan | null } | null>(null)

  watch(
    factoryId,
    id => {
      list.clear()
      priced.value = edited.value = null
      if (!id) return
      void options.load()
      void list.load(1)
    },
    { immediate: true },
  )

  const factory = computed(() => options.data?.factories.find(({ id }) => id === factoryId()))

  function resetSearch() {
    keyword.value = ''
    return list.search()
  }

  const reload = () => list.refresh('价格方案列表未能更新，显示的可能是旧内容')

  const remove = ({ id, plan_name }: FactoryPricePlan) =>
    confirmThen({
      title: '删除价格方案',
      text: `删除价格方案“${plan_name}”？已绑定合作门店或有加工历史的方案不能删除。`,
      yes: '确认删除',
      danger: true,
      act: () => deleteFactoryPricePlan(id),
      done: '价格方案已删除',
      failure,
      name: `删除价格方案“${plan_name}”`,
      reload,
    })

  return reactive({
    options,
    keyword,
    list,
    priced,
    edited,
    factoryName: computed(() => factory.value?.factory_name ?? '当前工厂'),
    /** Plans can be added only once the factory is known. */
    mayAdd: computed(() => !!factory.value),
    hasNoServices: computed(() => options.data?.service_items.length === 0),
    resetSearch,
    reload,
    /** A new plan is on the first page. */
    saved: (isNew: boolean) => (isNew ? list.load(1) : reload()),
    remove,
  })
}
