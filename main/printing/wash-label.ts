import type { PrinterRoleConfig } from '../../bridge/desktop-api'
import { maskMobile } from '../../bridge/mask-mobile'
import { payStatusText } from '../../bridge/pay-status'
import { garmentQrImage } from './garment-qr'
import { html, type Html } from './html'
import type { PrintableDocument } from './print-job'
import { dateTime, filledTexts, money, toText } from './print-text'

/** The label goes through the wash with the garment. */
export async function washLabel(document: PrintableDocument, settings: PrinterRoleConfig): Promise<Html> {
  const { store, item } = document
  const name = toText(document.customer_name)
  const mobile = settings.showMobile ? `，${maskMobile(document.customer_mobile)}` : ''
  const garment = filledTexts([item.service_name, item.variant_name, item.wash_method_name, item.color]).join('|')
  const notes = filledTexts([...(item.care ?? []), ...(item.defects ?? []), item.remark])
  return html`<section class="document label">
    <div class="code">
      <img src="${await garmentQrImage(document.qr_payload)}" alt="" />
      <b>${store.store_short_name || store.store_name || '洗护门店'}</b>
    </div>
    <div class="text wash">
      <p class="title">
        <b>${document.pickup_code || document.item_position}</b><wbr /><span
          >${document.item_code}${name || mobile ? '，' : ''}</span
        ><span class="name">${name}</span>${mobile}
      </p>
      <p class="garment">
        ${garment} ${notes.length ? `［${notes.map(note => `“${note}”`).join('，')}］` : ''}
        ${settings.showPrice ? html`<span>${money(item.final_price)}</span>` : ''}
      </p>
      <p class="status">${payStatusText(document.pay_status)}|<wbr />${dateTime(document.received_at)}</p>
    </div>
  </section>`
}
