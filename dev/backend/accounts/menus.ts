import type { MenuNode } from '../../../renderer/api/account'

// The exported lists say what each role may do. They are made of the menus above them.

const menu = (menu_key: string, keys: string): MenuNode => ({ menu_key, auth: keys.split(/\s+/) })

const counter = menu(
  'laundry_pos_nav_order_create',
  `laundry_order_add laundry_order_coupon_options laundry_order_item_image_add laundry_order_item_image_list
  laundry_order_item_image_delete
  laundry_member_search laundry_member_add laundry_member_options laundry_member_recharge_options
  laundry_member_recharge_add laundry_member_card_list`,
)
const holds = menu(
  'laundry_pos_nav_holds',
  `laundry_order_hold_list laundry_order_hold_info laundry_order_hold_add laundry_order_hold_edit
  laundry_order_hold_convert laundry_order_hold_delete`,
)
const orders = menu(
  'laundry_pos_nav_orders',
  `laundry_order_list laundry_order_info laundry_order_complete laundry_order_batch_complete
  laundry_order_batch_ready laundry_order_item_ready laundry_order_garment_qr_resolve
  laundry_conveyor_list laundry_conveyor_info laundry_conveyor_options laundry_conveyor_locate
  laundry_conveyor_move laundry_conveyor_rack laundry_conveyor_release laundry_conveyor_slot_list
  laundry_print_order_data`,
)
const members = menu(
  'laundry_pos_nav_member',
  `laundry_member_list laundry_member_info laundry_member_edit laundry_member_remark_edit laundry_member_orders
  laundry_member_recharge_list laundry_member_balance_log laundry_member_coupon_list laundry_member_level_list
  laundry_member_card_options laundry_member_card_activate`,
)
const shifts = menu(
  'laundry_shift',
  `laundry_shift_list laundry_shift_info laundry_shift_current laundry_shift_open laundry_shift_preview
  laundry_shift_close`,
)
const materials = menu('laundry_pos_nav_materials', 'laundry_site_catalog_list')
const workplace = menu('laundry_pos_settings_store', 'laundry_store_access_list laundry_store_info')
const daily = [counter, holds, orders, members, shifts, materials, workplace]

const memberMoney = menu(
  'laundry_member_money',
  `laundry_member_balance_adjust laundry_member_card_refund
  laundry_coupon_issue`,
)
const conveyors = menu(
  'laundry_conveyor',
  `laundry_conveyor_add laundry_conveyor_edit laundry_conveyor_delete laundry_conveyor_inventory
  laundry_conveyor_logs laundry_conveyor_slot_status`,
)
const washedElsewhere = menu(
  'laundry_factory_send',
  `laundry_factory_wait_send_list laundry_factory_order_add laundry_factory_order_send laundry_factory_order_list
  laundry_factory_order_info
  laundry_factory_handover_info laundry_factory_handover_scan laundry_factory_handover_complete`,
)
const warehouse = menu(
  'laundry_pos_nav_warehouse',
  `laundry_stock_balance_export laundry_stock_warning_edit laundry_stock_transfer_list
  laundry_stock_transfer_create laundry_stock_transfer_send laundry_stock_transfer_receive
  laundry_stock_transfer_cancel`,
)
const reports = menu(
  'laundry_pos_nav_reports',
  'laundry_report_overview laundry_report_orders laundry_report_income laundry_report_members',
)
const storeSettings = menu('laundry_pos_settings_print', 'laundry_store_edit laundry_store_service_edit')
const office = [memberMoney, conveyors, washedElsewhere, warehouse, reports, storeSettings]

const prices = menu(
  'laundry_pos_settings_wash',
  `laundry_service_category_list laundry_service_category_add laundry_service_category_edit
  laundry_service_category_delete
  laundry_service_item_list laundry_service_item_add laundry_service_item_edit laundry_service_item_delete
  laundry_service_item_batch_factory
  laundry_service_price_list laundry_service_price_add laundry_service_price_edit laundry_service_price_delete
  laundry_service_extra_list laundry_service_extra_add laundry_service_extra_edit laundry_service_extra_delete
  laundry_service_level_add laundry_service_level_edit laundry_service_level_delete
  laundry_wash_method_add laundry_wash_method_edit laundry_wash_method_delete
  laundry_attribute_add laundry_attribute_edit laundry_attribute_delete`,
)
/** Prices of the user's own stores. The key for editing services is needed to add and rename their variants. */
const storePrices = menu(
  'laundry_pos_settings_wash',
  `laundry_service_category_list
  laundry_service_item_list laundry_service_item_edit
  laundry_service_price_list laundry_service_price_add laundry_service_price_edit laundry_service_price_delete`,
)
const staff = menu(
  'laundry_pos_settings_staff',
  `laundry_rbac_role_list laundry_rbac_user_list laundry_rbac_user_info laundry_rbac_user_options
  laundry_rbac_user_add laundry_rbac_user_edit`,
)
const accountCentre = menu('laundry_pos_settings_account', 'laundry_saas_wallet_overview laundry_saas_wallet_logs')
const sms = menu(
  'laundry_pos_settings_sms',
  `laundry_sms_account_read laundry_sms_notifications_read
  sms_notice_records`,
)
const operationLog = menu('laundry_pos_settings_log', 'auth_log')
const administration: MenuNode = {
  menu_key: 'laundry_administration',
  children: [prices, staff, accountCentre, sms, operationLog],
}

const marketing = menu(
  'laundry_pos_nav_marketing',
  `laundry_marketing_catalog laundry_marketing_activity_list laundry_marketing_activity_info
  laundry_marketing_activity_add laundry_marketing_activity_edit laundry_marketing_activity_publish
  laundry_marketing_activity_pause laundry_marketing_activity_resume laundry_marketing_activity_end
  laundry_marketing_activity_cancel
  laundry_promoter_overview laundry_promoter_site_withdraw_add`,
)
const partners = menu(
  'laundry_factory_partner_manage',
  `laundry_factory_partner_options laundry_factory_partner_list laundry_factory_partner_catalog
  laundry_factory_account_list laundry_factory_account_info laundry_factory_account_log
  laundry_factory_account_recharge_list`,
)
const ownerSettings = menu(
  'laundry_pos_settings_order',
  `laundry_order_settings_save
  laundry_store_list laundry_store_add
  laundry_stock_summary_list`,
)
const memberLevels = menu('laundry_pos_settings_member', 'laundry_member_level_add laundry_member_level_edit')

export const storeClerk = daily
export const storeManager = [...daily, ...office]
/** An area manager also hires staff and sets prices for the own stores. */
export const areaManager = [...storeManager, staff, storePrices]
export const storeOwner = [...storeManager, administration, marketing, partners, ownerSettings, memberLevels]

const factoryFloor = menu(
  'laundry_factory_floor',
  `laundry_factory_access_list laundry_factory_info laundry_factory_outbound_list
  laundry_factory_order_list laundry_factory_order_info laundry_factory_order_options laundry_factory_order_out
  laundry_factory_order_item_image_list laundry_factory_order_item_image_authorize
  laundry_factory_order_item_image_add
  laundry_factory_handover_info laundry_factory_handover_scan laundry_factory_handover_complete
  laundry_factory_production_candidates laundry_factory_production_list laundry_factory_production_info
  laundry_factory_production_add laundry_factory_production_start laundry_factory_production_start_ready
  laundry_factory_production_complete laundry_factory_production_cancel`,
)
const factoryOffice = menu(
  'laundry_factory_office',
  `laundry_factory_edit laundry_factory_customer_overview laundry_factory_report_overview
  laundry_factory_account_manual_recharge`,
)

export const factoryWorker = [factoryFloor, materials]
export const factoryAdmin = [...factoryWorker, factoryOffice, administration]
