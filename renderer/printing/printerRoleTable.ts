import type { PrinterRole, PrintTemplateCode } from '../../bridge/desktop-api'

export interface PrinterRoleRow {
  key: PrinterRole
  label: string
  templateCode: PrintTemplateCode
  autoTitle: string
  autoDescription: string
}

/** In the order in which the screens show them. */
export const roles: PrinterRoleRow[] = [
  {
    key: 'washLabel',
    label: '水洗唛打印机',
    templateCode: 'WASH_LABEL',
    autoTitle: '开单自动打印',
    autoDescription: '每件衣物在开单成功后打印一张水洗唛',
  },
  {
    key: 'receipt',
    label: '小票打印机',
    templateCode: 'ORDER_RECEIPT',
    autoTitle: '开单自动打印',
    autoDescription: '开单成功后打印订单小票；取衣不打印',
  },
  {
    key: 'garmentTag',
    label: '标签打印机',
    templateCode: 'GARMENT_TAG',
    autoTitle: '上挂自动打印',
    autoDescription: '衣物上挂成功后打印标签',
  },
]
