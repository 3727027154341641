import type { ConveyorStatus } from '../../../renderer/api/conveyors'
import { categoryId } from '../catalogue/catalogueSeed'
import type { State } from '../state'
import type { Slot } from './conveyors'

const tops = ['衬衫', 'T 恤卫衣', '针织毛衫', '马甲']
const coats = ['西装制服', '夹克风衣', '大衣', '羽绒棉服']

/** The store at the university has none. Shoes, bags and bedding never hang. */
const lines: {
  store: number
  site: number
  name: string
  slots: number
  status?: ConveyorStatus
  sections: string[]
}[] = [
  { store: 11, site: 101, name: '一号输送线', slots: 320, sections: [...tops, ...coats] },
  { store: 21, site: 102, name: '衬衫线', slots: 240, sections: tops },
  { store: 21, site: 102, name: '外套线', slots: 400, sections: coats },
  { store: 21, site: 102, name: '礼服线', slots: 60, status: 3, sections: ['礼服婚纱'] },
  { store: 22, site: 102, name: '一号输送线', slots: 200, sections: [...tops, ...coats] },
  { store: 22, site: 102, name: '旧输送线', slots: 80, status: 0, sections: tops },
]

export function seedConveyors(state: State): void {
  let slotId = 0
  state.conveyorLogs = []
  state.conveyors = lines.map(({ store, site, name, slots, status = 1, sections }, at) => ({
    id: at + 1,
    store_id: store,
    conveyor_code: `LINE-${at + 1}`,
    conveyor_name: name,
    total_slots: slots,
    device_sn: '',
    device_ip: '',
    device_port: 0,
    protocol_type: '',
    status,
    remark: '',
    category_ids: sections.map(section => categoryId(state.catalogues.get(site)?.categories ?? [], section)),
    slots: Array.from({ length: slots }, (_, no): Slot => ({
      id: ++slotId,
      slot_no: no + 1,
      // Some slots are faulty, and the last four are locked.
      status: no % 97 === 96 ? 3 : no >= slots - 4 ? 2 : 0,
      order_item_id: null,
    })),
  }))
}
