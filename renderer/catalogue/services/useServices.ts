import { ElMessage } from 'element-plus'
import { computed, reactive, ref, watch } from 'vue'
import {
  addServiceItem,
  type Choice,
  deleteServiceItem,
  editServiceItem,
  getServiceItem,
  getServiceItemOptions,
  getServiceItemPage,
  type ServiceItem,
  type ServiceItemWrite,
} from '../../api/catalogue'
import { findRow } from '../../common/lists/allRows'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmThen } from '../../common/deeds/confirmThen'
import { recordWriter } from '../../common/deeds/recordWriter'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { useSelection } from '../../common/lists/useSelection'
import { usePermissionStore } from '../../core/usePermissionStore'
import { categoryPath } from '../categoryTree'
import { bodyOf, formOf } from './serviceForm'

export const optionLabel = (options: Choice[] | undefined, value: string) =>
  options?.find(option => option.value === value)?.label || value || '—'

const findByName = ({ service_name, category_id }: ServiceItemWrite) =>
  findRow(
    page => getServiceItemPage({ ...page, keyword: service_name, category_id }),
    one => one.service_name === service_name && Number(one.category_id) === category_id,
  )

const keys = {
  add: 'laundry_service_item_add',
  edit: 'laundry_service_item_edit',
  delete: 'laundry_service_item_delete',
}

/** The site's services, by category and keyword. */
export function useServices() {
  const { hasPermission } = usePermissionStore()
  const can = (right: keyof typeof keys) => hasPermission(keys[right])

  const options = useLoaded(getServiceItemOptions, '分类和筛选项加载失败')
  const tree = computed(() => options.data?.categories ?? [])
  const categoryId = ref(0)
  const keyword = ref('')
  const ticked = useSelection<ServiceItem>(({ id }) => id)
  const list = usePagedList(
    query => getServiceItemPage({ ...query, keyword: keyword.value.trim(), category_id: categoryId.value }),
    { limit: 50, failure: '服务项目加载失败', onLoad: ticked.clear },
  )
  watch(() => list.rows, ticked.keep)

  const refresh = () => Promise.all([options.load(), list.load()])
  void refresh()

  function selectCategory(id: number): void {
    categoryId.value = id
    void list.search()
  }

  const categoryName = (id: number) => categoryPath(tree.value, id, missing => `分类 ${missing}`) || '未知分类'

  /** Saves the form of the given service, or of a new one. */
  function saver(service: ServiceItem | null, filled: Partial<ServiceItemWrite>) {
    const write = recordWriter(service?.id ?? 0, filled, {
      lock: `service ${service?.id ?? 0}`,
      read: async typed => {
        const found = service?.id ?? (await findByName(typed))?.id
        return new Map(found ? [[found, bodyOf(formOf(await getServiceItem(found)))]] : [])
      },
      add: addServiceItem,
      edit: editServiceItem,
      together: [
        ['default_duration', 'duration_unit'],
        ['process_mode', 'default_process_mode'],
      ],
    })
    return async (body: ServiceItemWrite): Promise<boolean> => {
      if (!can(service ? 'edit' : 'add')) return false
      // The dialog closes at once, but success is told only after the list was read again.
      let reloaded: Promise<unknown> | undefined
      const isSaved = await carryOut({
        act: async () => {
          await write(body)
          // If the filters change, the list shows other rows, so it is scrolled to the top.
          if (categoryId.value !== body.category_id || keyword.value) list.turn++
          categoryId.value = body.category_id
          keyword.value = ''
          list.page = 1
        },
        failure: '保存服务项目失败',
        name: `保存服务项目“${body.service_name}”`,
        reload: () => void (reloaded = refresh()),
      })
      if (isSaved) void reloaded?.then(() => ElMessage.success(service ? '服务项目已更新' : '服务项目已新增'))
      return isSaved
    }
  }

  const remove = ({ id, service_name }: ServiceItem) =>
    can('delete') &&
    confirmThen({
      title: '删除确认',
      text: `确定删除服务项目“${service_name}”吗？已被门店、价格或订单引用时不能删除。`,
      yes: '确认删除',
      danger: true,
      act: () => deleteServiceItem(id),
      done: '服务项目已删除',
      failure: '删除服务项目失败',
      name: `删除服务项目“${service_name}”`,
      reload: refresh,
    })

  return reactive({
    can,
    options,
    tree,
    categoryId,
    keyword,
    ticked,
    list,
    refresh,
    selectCategory,
    categoryName,
    saver,
    remove,
  })
}

export type Services = ReturnType<typeof useServices>
