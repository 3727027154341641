import { ElMessage } from 'element-plus'
import { computed, reactive, ref, watch } from 'vue'
import {
  addServiceCategory,
  deleteServiceCategory,
  editServiceCategory,
  getServiceCategories,
  type ServiceCategory,
  type ServiceCategoryWrite,
} from '../../api/catalogue'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmThen } from '../../common/deeds/confirmThen'
import { matches } from '../../common/lists/matches'
import { useLoaded } from '../../common/useLoaded'
import { useSelection } from '../../common/lists/useSelection'
import { usePermissionStore } from '../../core/usePermissionStore'
import { allOf, childrenOf, categoryLevel } from '../categoryTree'
import { recordWriter } from '../../common/deeds/recordWriter'

/** What the tab keeps while another one is shown. */
export interface KeptCategories {
  collapsed: Set<number>
  sizes: { service_category: number }
}

export const categoryForm = (category: ServiceCategory | null, parentId = 0): ServiceCategoryWrite => ({
  parent_id: category?.parent_id ?? parentId,
  category_name: category?.category_name ?? '',
  icon: category?.icon ?? '',
  description: category?.description ?? '',
  sort: category?.sort ?? 0,
  status: category?.status ?? 1,
})

const keys = {
  add: 'laundry_service_category_add',
  edit: 'laundry_service_category_edit',
  delete: 'laundry_service_category_delete',
}

/** The tree of categories, and beside it the list of those below the chosen one. */
export function useCategories(kept: KeptCategories) {
  const { hasPermission } = usePermissionStore()
  const can = (right: keyof typeof keys) => hasPermission(keys[right])

  const tree = useLoaded(getServiceCategories, '分类加载失败')
  void tree.load()
  const all = computed(() => allOf(tree.data ?? []))
  const find = (id: number) => all.value.find(category => category.id === id)

  const filters = reactive({ keyword: '', status: '' as number | '' })
  const applied = reactive({ ...filters })
  /** Ticked categories only stand out in the list: no button acts on them. */
  const ticked = useSelection<ServiceCategory>(({ id }) => id)
  const page = ref(1)
  const turn = ref(0)
  /** The category chosen in the tree; 0: all. */
  const nodeId = ref(0)
  const node = computed(() => find(nodeId.value))
  watch(all, () => node.value || (nodeId.value = 0))

  const found = computed(() => {
    const children = node.value ? childrenOf(node.value) : all.value
    // A category without others below it is listed itself.
    const offered = children.length || !node.value ? children : [node.value]
    return offered
      .filter(({ category_name }) => matches(applied.keyword, category_name))
      .filter(({ status }) => applied.status === '' || status === applied.status)
  })

  function beginAnew(): void {
    page.value = 1
    turn.value++
    ticked.clear()
  }

  function search(): void {
    Object.assign(applied, filters)
    beginAnew()
  }

  function select(id: number): void {
    nodeId.value = id
    filters.keyword = applied.keyword = ''
    beginAnew()
  }

  /** All categories come in one answer, so the pages are cut from it here. */
  const limit = computed(() => kept.sizes.service_category)
  const list = reactive({
    rows: computed(() => found.value.slice((page.value - 1) * limit.value, page.value * limit.value)),
    total: computed(() => found.value.length),
    page,
    turn,
    limit,
    loading: computed(() => tree.loading && !tree.data),
    failure: '',
    load: async (target = page.value) => void (page.value = target),
    changeLimit: async (size: number) => {
      kept.sizes.service_category = size
      page.value = 1
    },
  })
  watch(found, ({ length }) => (page.value = Math.min(page.value, Math.ceil(length / limit.value) || 1)))

  /** Saves the form of the given category, or of a new one. */
  function saver(category: ServiceCategory | null, filled: ServiceCategoryWrite) {
    const write = recordWriter(category?.id ?? 0, filled, {
      lock: `service category ${category?.id ?? 0}`,
      read: async () => new Map(allOf(await getServiceCategories()).map(one => [one.id, categoryForm(one)])),
      add: addServiceCategory,
      edit: editServiceCategory,
    })
    return async (body: ServiceCategoryWrite): Promise<boolean> => {
      if (!can(category ? 'edit' : 'add')) return false
      const isSaved = await carryOut({
        act: () => write(body),
        done: '分类已保存',
        failure: '保存分类失败',
        name: `保存分类“${body.category_name}”`,
        reload: () => void tree.load(),
      })
      if (isSaved && !category && body.parent_id) {
        kept.collapsed.delete(body.parent_id)
        select(body.parent_id)
      }
      return isSaved
    }
  }

  async function remove(category: ServiceCategory): Promise<void> {
    if (!can('delete')) return
    if (categoryLevel(category) === 1) {
      ElMessage.warning('一级分类不允许删除')
      return
    }
    const { id, category_name } = category
    await confirmThen({
      title: '删除确认',
      text: `确定删除“${category_name}”吗？存在子分类或服务项目时不能删除。`,
      yes: '确认删除',
      danger: true,
      act: () => deleteServiceCategory(id),
      done: '分类已删除',
      failure: '删除分类失败',
      name: `删除分类“${category_name}”`,
      reload: tree.load,
    })
  }

  return reactive({ can, tree, all, find, nodeId, node, select, filters, search, ticked, list, saver, remove })
}

export type Categories = ReturnType<typeof useCategories>
