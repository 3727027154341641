import type { PrinterRoleConfig } from '../../bridge/desktop-api'

export type ShownContent = Pick<PrinterRoleConfig, 'showPrice' | 'showMobile'>

export const contentText = ({ showPrice, showMobile }: ShownContent) =>
  `${showPrice ? '显示价格' : '隐藏价格'} · ${showMobile ? '显示手机号' : '隐藏手机号'}`
