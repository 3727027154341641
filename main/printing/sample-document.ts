import type { PrinterRole } from '../../bridge/desktop-api'

/** Made-up print data in the back-end's form, for trying a printer. */
export function sampleDocument(role: PrinterRole) {
  const now = Math.floor(Date.now() / 1000)
  const order = {
    order_no: 'LD202601150001',
    pickup_code: 'A08',
    customer_name: '王女士',
    customer_mobile: '13800138000',
    received_at: now,
    pay_status: 'PAID',
    item_code: 'LI8X4K2M9P7Q',
    qr_payload: 'L1:TEST:LI8X4K2M9P7Q',
    store: {
      store_name: '澄岚净舍体验店',
      store_short_name: '澄岚净舍',
      service_phone: '0571-88880000',
      address: '示例路 1 号',
      business_hours: '09:00-21:00',
    },
  }
  if (role === 'receipt') {
    return {
      ...order,
      items: [{ service_name: '羊毛大衣', wash_method_name: '干洗', final_price: '68.00' }],
      item_count: 1,
      total_amount: '68.00',
      discount_amount: '0.00',
      paid_amount: '68.00',
      expected_ready_at: now + 86_400,
    }
  }
  return {
    ...order,
    item_position: 1,
    item_total: 1,
    item: {
      service_name: '羊毛大衣',
      wash_method_name: '干洗',
      color: '驼色',
      final_price: '68.00',
      care: ['低温熨烫'],
      defects: ['袖口磨损', '领口污渍', '缺扣一粒'],
    },
    rack: { conveyor_name: '一号线', slot_code: 'A-018' },
  }
}
