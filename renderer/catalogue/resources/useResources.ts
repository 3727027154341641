import { reactive } from 'vue'
import {
  type AttributeType,
  deleteWashResource,
  getWashResourcePage,
  saveWashResource,
  type WashResource,
  type WashResourceRow,
} from '../../api/catalogue'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmThen } from '../../common/deeds/confirmThen'
import { usePagedList } from '../../common/lists/usePagedList'
import { usePermissionStore } from '../../core/usePermissionStore'
import { allRows } from '../../common/lists/allRows'
import { recordWriter } from '../../common/deeds/recordWriter'
import { resourceForm, type ResourceForm, resourceKinds, resourcePayload } from './resourceKinds'

/** Rows a page: attributes have a size of their own. */
export interface ResourceSizes {
  attribute: number
  others: number
}

/** The records of one kind. Created anew whenever its tab is chosen. */
export function useResources(resource: WashResource, sizes: ResourceSizes) {
  const { hasPermission } = usePermissionStore()
  const kind = resourceKinds[resource]
  const can = (right: keyof typeof kind.keys) => hasPermission(kind.keys[right])
  const sizeKey = resource === 'attribute' ? 'attribute' : 'others'

  const filters = reactive({ keyword: '', status: '', attr_type: '' as AttributeType | '' })
  const list = usePagedList(
    query =>
      getWashResourcePage(resource, {
        ...query,
        ...(filters.keyword && { keyword: filters.keyword }),
        ...(filters.status && { status: filters.status }),
        ...(filters.attr_type && { attr_type: filters.attr_type }),
      }),
    { limit: sizes[sizeKey], failure: '列表加载失败' },
  )
  void list.load()

  function reset(): void {
    filters.keyword = filters.status = ''
    void list.search()
  }

  function changeLimit(limit: number): Promise<void> {
    sizes[sizeKey] = limit
    return list.changeLimit(limit)
  }

  /** Saves the form of the given record, or of a new one. */
  function saver(row: WashResourceRow | null) {
    const bodyOf = (one: WashResourceRow | null) => resourcePayload(resource, resourceForm(resource, one))
    const write = recordWriter(row?.id ?? 0, bodyOf(row), {
      lock: `${resource} ${row?.id ?? 0}`,
      read: async () => {
        const rows = await allRows(query => getWashResourcePage(resource, query))
        return new Map(rows.map(one => [one.id, bodyOf(one)]))
      },
      add: body => saveWashResource(resource, body),
      edit: (id, body) => saveWashResource(resource, body, id),
      together: [
        ['price_type', 'price_value'],
        ['attr_type', 'color_value'],
      ],
    })
    return async (form: ResourceForm) =>
      can(row ? 'edit' : 'add') &&
      carryOut({
        act: () => write(resourcePayload(resource, form)),
        done: `${kind.label}已保存`,
        failure: '保存失败',
        name: `保存${kind.label}“${form.name}”`,
        reload: () => void list.load(),
      })
  }

  const remove = (row: WashResourceRow) =>
    can('delete') &&
    confirmThen({
      title: '删除确认',
      text: `确定删除“${row[kind.nameField]}”吗？已被业务引用的数据不能删除。`,
      yes: '确认删除',
      danger: true,
      act: () => deleteWashResource(resource, row.id),
      done: '已删除',
      failure: '删除失败',
      name: `删除${kind.label}“${row[kind.nameField]}”`,
      reload: () => list.load(),
    })

  return reactive({ kind, can, filters, list, reset, changeLimit, saver, remove })
}

export type Resources = ReturnType<typeof useResources>
