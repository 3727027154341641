import type { PrinterRoleConfig } from '../../bridge/desktop-api'
import { maskMobile } from '../../bridge/mask-mobile'
import { displaySlotCode } from '../../bridge/slot-codes'
import { garmentQrImage } from './garment-qr'
import { html, type Html } from './html'
import type { PrintableDocument } from './print-job'
import { filledTexts, money, toText } from './print-text'

/** The tag hangs on the clean garment, and says where it waits for its owner. */
export async function garmentTag(document: PrintableDocument, settings: PrinterRoleConfig): Promise<Html> {
  const { item, rack } = document
  const garment = filledTexts([item.service_name, item.variant_name, item.wash_method_name, item.color]).join(' ')
  const place = filledTexts([rack.conveyor_name, displaySlotCode(toText(rack.slot_code)) || rack.slot_no])
  const mobile = settings.showMobile ? maskMobile(document.customer_mobile) : ''
  const customer = filledTexts([document.customer_name, mobile])
  const price = html`<wbr /><b class="price">${money(item.final_price || document.payable_amount)}</b>`
  return html`<section class="document label">
    <div class="code"><img src="${await garmentQrImage(document.qr_payload)}" alt="" /></div>
    <div class="text tag">
      ${line('编号：', html`<span>${document.item_code}</span>`)}
      <p class="garment"><b>衣物：</b>${garment || '—'}</p>
      ${line('挂点：', [place.length ? keepEnd(place, '-') : '未分配', settings.showPrice ? price : ''])}
      ${line('客户：', customer.length ? keepEnd(customer, ' ') : '—')}
    </div>
  </section>`
}

const line = (label: string, content: unknown) => html`<p><b>${label}</b>${content}</p>`

/** Where a line is too long, it is parted before its end: people look for the slot or the mobile number there. */
const keepEnd = ([first, ...rest]: string[], separator: string) =>
  html`<span class="name">${first}</span>${rest.length ? html`<wbr /><span>${[separator, ...rest]}</span>` : ''}`
