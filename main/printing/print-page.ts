import type { PrinterRoleConfig, PrintTemplateCode } from '../../bridge/desktop-api'
import { fitLabels } from './fit-labels'
import { garmentTag } from './garment-tag'
import { toMarkup, type Html } from './html'
import { orderReceipt } from './order-receipt'
import type { PrintableDocument, PrintableJob } from './print-job'
import { printStyle } from './print-style'
import { washLabel } from './wash-label'

type Template = (document: PrintableDocument, settings: PrinterRoleConfig) => Html | Promise<Html>

/** The title names the print in the system's list of jobs, which would show the page's whole text without one. */
const templates: Record<PrintTemplateCode, { title: string; render: Template }> = {
  ORDER_RECEIPT: { title: '订单小票', render: orderReceipt },
  WASH_LABEL: { title: '水洗唛', render: washLabel },
  GARMENT_TAG: { title: '衣物标签', render: garmentTag },
}

/** All documents of a job as one page of HTML that loads nothing. */
export async function renderPage({ templateCode, documents }: PrintableJob, settings: PrinterRoleConfig) {
  const { title, render } = templates[templateCode]
  const blocks = await Promise.all(documents.map(document => render(document, settings)))
  return `<!doctype html>
<html lang="zh-CN">
<head><meta charset="utf-8"><title>${title}</title><style>${printStyle(settings)}</style></head>
<body>${toMarkup(blocks)}<script>(${fitLabels})()</script></body>
</html>`
}
