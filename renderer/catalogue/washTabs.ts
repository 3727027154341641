import type { WashResource } from '../api/catalogue'
import { resourceKinds } from './resources/resourceKinds'

export type WashTab = 'service_category' | 'service_item' | 'price' | WashResource

const changes = (resource: WashResource) => Object.values(resourceKinds[resource].keys)

/** A tab is shown to users who hold at least one of its keys. */
const tabPermissions: { key: WashTab; label: string; keys: string[] }[] = [
  { key: 'service_category', label: '服务分类', keys: ['laundry_service_category_list'] },
  { key: 'service_item', label: '服务项目', keys: ['laundry_service_item_list'] },
  { key: 'price', label: '服务价格', keys: ['laundry_service_price_list'] },
  { key: 'wash_method', label: '洗护方式', keys: changes('wash_method') },
  { key: 'service_level', label: '服务等级', keys: changes('service_level') },
  { key: 'extra', label: '附加服务', keys: ['laundry_service_extra_list'] },
  { key: 'attribute', label: '衣物属性', keys: changes('attribute') },
]

/** A factory has no tab for prices: they are in its price plans, on another screen. */
export const visibleTabs = (isFactory: boolean, holdsAny: (keys: string[]) => boolean) =>
  tabPermissions.filter(({ key, keys }) => !(isFactory && key === 'price') && holdsAny(keys))
