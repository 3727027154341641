import type { Conveyor, ConveyorFacts, ConveyorOptions } from '../../../api/conveyors'

export interface CategoryNode {
  value: number
  label: string
  children: CategoryNode[]
}

/** A category whose parent isn't listed becomes a root. */
export function categoryTree(categories: ConveyorOptions['categories']): CategoryNode[] {
  const nodes = new Map(
    categories.map(({ id, category_name }) => [
      id,
      { value: id, label: category_name, children: [] as CategoryNode[] },
    ]),
  )
  return categories.flatMap(({ id, parent_id }) => {
    const node = nodes.get(id)
    const parent = nodes.get(parent_id)
    if (node && parent) parent.children.push(node)
    return node && !parent ? node : []
  })
}

/** The lowest categories that a list of ids stands for: the id of a category means everything below it. */
export function selectedCategoryLeaves(tree: readonly CategoryNode[], ids: readonly number[]): number[] {
  return tree.flatMap(({ value, children }) => {
    if (!children.length) return ids.includes(value) ? [value] : []
    const ticked = ids.includes(value) ? children.map(child => child.value) : ids
    return selectedCategoryLeaves(children, ticked)
  })
}

/** The form of a line, or of a new one. A line without `category_ids` takes everything, so all are ticked. */
export function deviceForm(storeId: number, tree: readonly CategoryNode[], line: Conveyor | null = null) {
  const all = tree.map(({ value }) => value)
  return {
    store_id: storeId,
    conveyor_name: line?.conveyor_name ?? '',
    conveyor_code: line?.conveyor_code ?? '',
    total_slots: line?.total_slots ?? (1 as number | null),
    category_ids: line ? selectedCategoryLeaves(tree, line.category_ids ?? all) : [],
    status: line?.status ?? 1,
    device_sn: line?.device_sn ?? '',
    protocol_type: line?.protocol_type ?? '',
    device_ip: line?.device_ip ?? '',
    device_port: line?.device_port ?? 0,
    remark: line?.remark ?? '',
  }
}
export type DeviceForm = ReturnType<typeof deviceForm>

export function deviceComplaint(form: DeviceForm): { field: string; text: string } | undefined {
  const { conveyor_name, conveyor_code, category_ids } = form
  const slots = Number(form.total_slots)
  const text = '请填写设备名称、有效编码和 1～10000 的挂位数量'
  if (!conveyor_name) return { field: 'conveyor_name', text }
  if (!/^[a-z\d][\w-]*$/i.test(conveyor_code)) return { field: 'conveyor_code', text }
  if (!Number.isInteger(slots) || slots < 1 || slots > 10_000) return { field: 'total_slots', text }
  return category_ids.length ? undefined : { field: 'category_ids', text: '请至少选择一个适用服务分类' }
}

export const deviceFacts = (form: DeviceForm): ConveyorFacts => ({
  ...form,
  category_ids: form.category_ids.toSorted((one, other) => one - other),
  total_slots: Number(form.total_slots),
  device_port: Number(form.device_port),
})
