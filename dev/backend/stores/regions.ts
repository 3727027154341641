import type { AreaOption } from '../../../renderer/api/stores'
import { anyone, type Routes } from '../frame'

/** Regions by administrative code, with two digits each for province, city and district. */
const regions: Record<number, string> = {
  310000: '上海市',
  310100: '上海市',
  310101: '黄浦区',
  310103: '卢湾区',
  310104: '徐汇区',
  310106: '静安区',
  310110: '杨浦区',
  310115: '浦东新区',
  320000: '江苏省',
  320100: '南京市',
  320102: '玄武区',
  320106: '鼓楼区',
  320500: '苏州市',
  320505: '虎丘区',
  320508: '姑苏区',
  330000: '浙江省',
  330100: '杭州市',
  330105: '拱墅区',
  330106: '西湖区',
  330108: '滨江区',
  330200: '宁波市',
  330203: '海曙区',
  330212: '鄞州区',
}
/** A district that was merged into another. It can't be chosen any more, but old records still refer to it. */
const closed = 310103

function parentOf(id: number): number {
  if (id % 100) return id - (id % 100)
  return id % 10_000 ? id - (id % 10_000) : 0
}

export function regionRoutes({ admin }: Routes) {
  admin.get('sys/area/list_by_pid/:id', anyone, ({ id: parent }): AreaOption[] =>
    Object.entries(regions)
      .map(([id, name]) => ({ id: Number(id), name, status: Number(id) === closed ? 0 : 1 }))
      .filter(({ id }) => parentOf(id) === parent),
  )
}

export const regionName = (id: number) => regions[id] ?? ''
