import { computed, reactive, ref, shallowRef } from 'vue'
import {
  addFactoryMapping,
  deleteFactoryMapping,
  editFactoryMapping,
  type FactoryCustomerStore,
  type FactoryServiceMapping,
  getFactoryMappingOptions,
  getFactoryMappings,
} from '../../api/partnerships'
import { findRow } from '../../common/lists/allRows'
import { confirmThen } from '../../common/deeds/confirmThen'
import { recordWriter } from '../../common/deeds/recordWriter'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { failure } from '../../common/values/failure'
import { mappingInput, priceChoice, ruleKey } from './mappingRules'

/** Which of the factory's prices counts for each service of a partner store; for one opening of the drawer. */
export function useMappings({ partner_id, status }: FactoryCustomerStore) {
  const isActive = status === 'ACTIVE'
  const list = usePagedList(query => getFactoryMappings(partner_id, query), { limit: 10, failure })
  const options = useLoaded(() => getFactoryMappingOptions(partner_id), failure)
  void list.load(1)
  if (isActive) void options.load()

  /** The form needs the options; deleting doesn't. */
  const isEditable = computed(() => isActive && !options.failure)
  const unmapped = computed(() => options.data?.client_rules.filter(rule => !Number(rule.is_mapped)) ?? [])
  const prices = computed(() => options.data?.factory_items.map(priceChoice) ?? [])

  const edited = shallowRef<{ mapping: FactoryServiceMapping | null } | null>(null)

  const reload = () => Promise.all([list.refresh('服务映射列表未能更新，显示的可能是旧内容'), options.load()])

  /** Saves the form of the given mapping, or of a new one. */
  const writer = (mapping: FactoryServiceMapping | null) =>
    recordWriter(mapping?.id ?? 0, mapping ? mappingInput(mapping) : {}, {
      lock: `service mapping ${mapping?.id ?? 0}`,
      read: async typed => {
        const stored = await findRow(
          query => getFactoryMappings(partner_id, query),
          one => (mapping ? one.id === mapping.id : ruleKey(one) === ruleKey(typed)),
        )
        return new Map(stored && [[stored.id, mappingInput(stored)]])
      },
      add: input => addFactoryMapping(partner_id, input),
      edit: (id, input) => editFactoryMapping(partner_id, id, input),
    })

  const disable = (mapping: FactoryServiceMapping) =>
    confirmThen({
      title: '停用服务映射',
      text: `停用“${mapping.client_service_name}”的服务映射？后续衣物将无法按此映射送厂。`,
      yes: '确认停用',
      act: () => writer(mapping)({ ...mappingInput(mapping), status: 0 }),
      done: '服务映射已停用',
      failure,
      name: `停用“${mapping.client_service_name}”的服务映射`,
      reload,
    })

  const remove = (mapping: FactoryServiceMapping) =>
    confirmThen({
      title: '删除服务映射',
      text: `删除“${mapping.client_service_name}”的服务映射？已有加工记录时请改为停用。`,
      yes: '确认删除',
      danger: true,
      act: () => deleteFactoryMapping(partner_id, mapping.id),
      done: '服务映射已删除',
      failure,
      name: `删除“${mapping.client_service_name}”的服务映射`,
      reload,
    })

  return reactive({
    partnerId: partner_id,
    list,
    options,
    isActive,
    isEditable,
    /** Whether there are unmapped services, and prices for them. */
    canMapMore: computed(() => unmapped.value.length > 0 && prices.value.length > 0),
    unmapped,
    prices,
    edited,
    edit: (mapping: FactoryServiceMapping | null) => void (edited.value = { mapping }),
    isMappingMany: ref(false),
    reload,
    writer,
    disable,
    remove,
  })
}

export type Mappings = ReturnType<typeof useMappings>
