import type { PrinterRoleConfig, PrintTemplateCode } from '../../bridge/desktop-api'
import { fitLabels } from './fit-labels'
import { garmentTag } from './garment-tag'
import { toMarkup, type Html } from './html'
import { orderReceipt } from './order-receipt'
import type { PrintableDocument, PrintableJob } from './print-job'
import { printStyle } from './print-style'
import { washLabel } from './wash-label'

type Template = (document: PrintableDocument, settings: PrinterRoleConfig) => Html | Promise<Html>

const templates: Record<PrintTemplateCode, Template> = {
  ORDER_RECEIPT: orderReceipt,
  WASH_LABEL: washLabel,
  GARMENT_TAG: garmentTag,
}

/** All documents of a job as one page of HTML that needs nothing from outside. */
export async function renderPage({ templateCode, documents }: PrintableJob, settings: PrinterRoleConfig) {
  const blocks = await Promise.all(documents.map(document => templates[templateCode](document, settings)))
  return `<!doctype html>
<html lang="zh-CN">
<head><meta charset="utf-8"><style>${printStyle(settings)}</style></head>
<body>${toMarkup(blocks)}<script>(${fitLabels})()</script></body>
</html>`
}
