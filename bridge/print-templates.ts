import type { PrinterRole, PrintTemplateCode } from './desktop-api'

/** Which printer prints which document. */
export const templateRoles: Readonly<Record<PrintTemplateCode, PrinterRole>> = {
  ORDER_RECEIPT: 'receipt',
  WASH_LABEL: 'washLabel',
  GARMENT_TAG: 'garmentTag',
}

export const isTemplateCode = (code: string): code is PrintTemplateCode => Object.hasOwn(templateRoles, code)
