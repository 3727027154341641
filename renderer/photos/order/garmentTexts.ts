import type { LaundryOrder, LaundryOrderItem } from '../../api/orders'

export const garmentLabel = ({ service_name, item_code }: LaundryOrderItem) => `${service_name} · ${item_code}`

export function garmentFacts({ order_no }: LaundryOrder, item: LaundryOrderItem): [label: string, text: string][] {
  const facts: [string, string][] = [
    ['颜色', item.color],
    ['材质', item.material],
    ['服务项目', [item.wash_method_name, item.service_level_name].filter(Boolean).join(' / ')],
  ]
  return [['衣物编号', item.item_code], ['订单号', order_no], ...facts.filter(([, text]) => text)]
}

export const orderPhotoSteps = (captureKey: string): [title: string, text: string][] => [
  ['扫描识别衣物', '扫描标签或从本单列表选择'],
  [`${captureKey} 拍照`, '按已配置快捷键快速拍照'],
  ['自动上传', '图片写入当前衣物留证'],
  ['完成拍摄', '确认照片后切换下一件'],
]
