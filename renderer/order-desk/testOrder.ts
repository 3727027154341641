import type { LaundryOrderDetail, LaundryOrderItem } from '../api/orders'

/** For tests: a garment that was taken in and not yet begun. */
export const testItem = (facts: Partial<LaundryOrderItem> = {}): LaundryOrderItem => ({
  ...{ id: 1, item_code: 'LI000001', service_name: '长袖衬衫', variant_name: '', service_image: '' },
  ...{ wash_method_name: '', service_level_name: '', color: '', material: '', remark: '' },
  ...{ item_status: 'PROCESSING', process_mode: 'LOCAL', factory_status: '', rack_status: 'UNRACKED' },
  ...{ conveyor_name: '', conveyor_slot_code: '', conveyor_slot_no: 0, defect_snapshot: null, care_snapshot: null },
  ...facts,
})

/** For tests: an unpaid order of one such garment. */
export const testOrder = (facts: Partial<LaundryOrderDetail> = {}): LaundryOrderDetail => ({
  ...{ id: 7, order_no: 'XY0007', store_id: 21, store_name: '', member_id: 0, customer_name: '', customer_mobile: '' },
  ...{ order_status: 'PROCESSING', pay_status: 'UNPAID', item_count: 1, items: [testItem()], payment_methods: [] },
  ...{ total_amount: '25.00', discount_amount: '0.00', payable_amount: '25.00', paid_amount: '0.00' },
  ...{ refund_amount: '0.00', create_time: 1_760_000_000, last_pay_time: 0, picked_up_at: 0, remark: '' },
  ...{ can_cancel_order: 1, can_manage_refund: 1, discounts: [], payments: [], refunds: [], redemptions: [] },
  timeline: [],
  ...facts,
})
