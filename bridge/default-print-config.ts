import type { PrintConfig, PrinterRoleConfig } from './desktop-api'

/** A store's printers before anybody has chosen one. */
export const defaultPrintConfig = (): PrintConfig => ({
  version: 1,
  receipt: defaultRole(58, 200),
  washLabel: defaultRole(50, 30),
  garmentTag: defaultRole(50, 30),
})

const defaultRole = (paperWidthMm: number, paperHeightMm: number): PrinterRoleConfig => ({
  deviceName: '',
  enabled: false,
  autoPrint: true,
  copies: 1,
  paperWidthMm,
  paperHeightMm,
  showPrice: true,
  showMobile: true,
})
