import type { PrinterRoleConfig } from '../../bridge/desktop-api'
import { maskMobile } from '../../bridge/mask-mobile'
import { html, type Html } from './html'
import type { PrintableDocument } from './print-job'
import { dateTime, filledTexts, money } from './print-text'

/** The customer takes the receipt home, and shows it when fetching the garments. */
export function orderReceipt(document: PrintableDocument, { showPrice, showMobile }: PrinterRoleConfig): Html {
  const { store, items } = document
  return html`<section class="document receipt">
    <h1>${store.store_name || '洗护门店'}</h1>
    <p>洗衣编号：<b>${document.order_no}</b></p>
    <p>姓名：${document.customer_name}</p>
    ${showMobile ? html`<p>手机：${maskMobile(document.customer_mobile)}</p>` : ''}
    <hr />
    ${items.map(
      item =>
        html`<p class="item">
          <span>${filledTexts([item.service_name, item.variant_name, item.wash_method_name]).join(' ')}</span>
          ${showPrice ? html`<b>${money(item.final_price)}</b>` : ''}
        </p>`,
    )}
    <hr />
    <p>衣物件数：${document.item_count}</p>
    ${showPrice ? html`<p class="total">总计：<b>${money(document.total_amount)}</b></p>` : ''}
    <p>收衣日期：${dateTime(document.received_at)}</p>
    <hr />
    <p class="small">请妥善保管取衣凭证。</p>
  </section>`
}
