import type { MenuNode } from '../../../renderer/api/account'

/** `of('laundry_order', 'list add')` → ['laundry_order_list', 'laundry_order_add'] */
const of = (prefix: string, names: string) => names.split(' ').map(name => `${prefix}_${name}`)
const menu = (menu_key: string, ...auth: string[][]): MenuNode => ({ menu_key, auth: auth.flat() })

const counter = menu(
  'laundry_pos_nav_order_create',
  of('laundry_order', 'add coupon_options item_image_add item_image_list item_image_delete'),
  of('laundry_member', 'search add options recharge_options recharge_add card_list'),
)
const holds = menu('laundry_pos_nav_holds', of('laundry_order_hold', 'list info add edit convert delete'))
const orders = menu(
  'laundry_pos_nav_orders',
  of('laundry_order', 'list info complete batch_complete batch_ready item_ready garment_qr_resolve'),
  of('laundry_conveyor', 'list info options locate move rack release slot_list'),
  of('laundry_print', 'order_data'),
)
const members = menu(
  'laundry_pos_nav_member',
  of('laundry_member', 'list info edit remark_edit orders recharge_list balance_log coupon_list level_list'),
  of('laundry_member', 'card_options card_activate'),
)
const shifts = menu('laundry_shift', of('laundry_shift', 'list info current open preview close'))
const materials = menu('laundry_pos_nav_materials', of('laundry_site_catalog', 'list'))
const workplace = menu('laundry_pos_settings_store', of('laundry_store', 'access_list info'))
const daily = [counter, holds, orders, members, shifts, materials, workplace]

const memberMoney = menu('laundry_member_money', of('laundry_member', 'balance_adjust card_refund'), [
  'laundry_coupon_issue',
])
const conveyors = menu('laundry_conveyor', of('laundry_conveyor', 'add edit delete inventory logs slot_status'))
const washedElsewhere = menu(
  'laundry_factory_send',
  of('laundry_factory', 'wait_send_list order_add order_send order_list order_info'),
  of('laundry_factory_handover', 'info scan complete'),
)
const warehouse = menu(
  'laundry_pos_nav_warehouse',
  of('laundry_stock', 'balance_export warning_edit transfer_list transfer_create transfer_send transfer_receive'),
  of('laundry_stock', 'transfer_cancel'),
)
const reports = menu('laundry_pos_nav_reports', of('laundry_report', 'overview orders income members'))
const storeSettings = menu('laundry_pos_settings_print', of('laundry_store', 'edit service_edit'))
const office = [memberMoney, conveyors, washedElsewhere, warehouse, reports, storeSettings]

const prices = menu(
  'laundry_pos_settings_wash',
  of('laundry_service_category', 'list add edit delete'),
  of('laundry_service_item', 'list add edit delete batch_factory'),
  of('laundry_service_price', 'list add edit delete'),
  of('laundry_service_extra', 'list add edit delete'),
  of('laundry_service_level', 'add edit delete'),
  of('laundry_wash_method', 'add edit delete'),
  of('laundry_attribute', 'add edit delete'),
)
/** Of the own stores, at the site's assortment. */
const storePrices = menu(
  'laundry_pos_settings_wash',
  of('laundry_service_category', 'list'),
  of('laundry_service_item', 'list edit'),
  of('laundry_service_price', 'list add edit delete'),
)
const staff = menu(
  'laundry_pos_settings_staff',
  of('laundry_rbac', 'role_list user_list user_info user_options user_add user_edit'),
)
const accountCentre = menu('laundry_pos_settings_account', of('laundry_saas_wallet', 'overview logs'))
const sms = menu('laundry_pos_settings_sms', of('laundry_sms', 'account_read notifications_read'), [
  'sms_notice_records',
])
const operationLog = menu('laundry_pos_settings_log', ['auth_log'])
const administration: MenuNode = {
  menu_key: 'laundry_administration',
  children: [prices, staff, accountCentre, sms, operationLog],
}

const marketing = menu(
  'laundry_pos_nav_marketing',
  of('laundry_marketing', 'catalog activity_list activity_info activity_add activity_edit activity_publish'),
  of('laundry_marketing_activity', 'pause resume end cancel'),
  of('laundry_promoter', 'overview site_withdraw_add'),
)
const partners = menu(
  'laundry_factory_partner_manage',
  of('laundry_factory_partner', 'options list catalog'),
  of('laundry_factory_account', 'list info log recharge_list'),
)
const ownerSettings = menu(
  'laundry_pos_settings_order',
  of('laundry_order_settings', 'save'),
  of('laundry_store', 'list add'),
  of('laundry_stock', 'summary_list'),
)
const memberLevels = menu('laundry_pos_settings_member', of('laundry_member_level', 'add edit'))

export const chainClerk = daily
export const chainManager = [...daily, ...office]
/** Also hires and prices for the own stores. */
export const areaManager = [...chainManager, staff, storePrices]
export const storeOwner = [...chainManager, administration, marketing, partners, ownerSettings, memberLevels]

const factoryFloor = menu(
  'laundry_factory_floor',
  of('laundry_factory', 'access_list info outbound_list'),
  of('laundry_factory_order', 'list info options out item_image_list item_image_authorize item_image_add'),
  of('laundry_factory_handover', 'info scan complete'),
  of('laundry_factory_production', 'candidates list info add start start_ready complete cancel'),
)
const factoryOffice = menu(
  'laundry_factory_office',
  of('laundry_factory', 'edit customer_overview report_overview account_manual_recharge'),
)

export const factoryWorker = [factoryFloor, materials]
export const factoryAdmin = [...factoryWorker, factoryOffice, administration]
