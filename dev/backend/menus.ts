import type { MenuNode } from '../../renderer/api/account'

/** `of('laundry_order', 'list add')` → ['laundry_order_list', 'laundry_order_add'] */
const of = (prefix: string, names: string) => names.split(' ').map(name => `${prefix}_${name}`)
const menu = (menu_key: string, ...auth: string[][]): MenuNode => ({ menu_key, auth: auth.flat(), children: [] })

const counter = menu(
  'laundry_pos_nav_order_create',
  of('laundry_order', 'add coupon_options item_image_add item_image_list item_image_delete'),
  of('laundry_member', 'search add options recharge_options recharge_add card_list'),
)
const holds = menu('laundry_pos_nav_holds', of('laundry_order_hold', 'list info add edit convert delete'))
const orders = menu(
  'laundry_pos_nav_orders',
  of('laundry_order', 'list info complete batch_complete batch_ready item_ready garment_qr_resolve'),
  ['laundry_remark', 'laundry_print_order_data'],
  of('laundry_conveyor', 'list info options inventory locate logs move release rack slot_list slot_status'),
)
const conveyorSetup = menu('laundry_conveyor_setup', of('laundry_conveyor', 'add edit delete'))
const partners = menu(
  'laundry_factory_partner',
  of('laundry_factory_partner', 'list options catalog manage'),
  of('laundry_factory_order', 'add send list info options'),
  of('laundry_factory', 'wait_send_list handover_info handover_scan handover_complete'),
)
const members = menu(
  'laundry_pos_nav_member',
  of('laundry_member', 'list info edit orders remark_edit recharge_list balance_log coupon_list card_options'),
  of('laundry_member', 'card_activate level_list'),
)
const memberMoney = menu(
  'laundry_member_money',
  of('laundry_member', 'balance_adjust card_refund level_add level_edit'),
  ['laundry_coupon_issue'],
)
const marketing = menu(
  'laundry_pos_nav_marketing',
  of('laundry_marketing', 'catalog activity_list activity_info activity_add activity_edit activity_publish'),
  of('laundry_marketing', 'activity_pause activity_resume activity_end activity_cancel'),
  of('laundry_promoter', 'overview site_withdraw_add'),
)
const warehouse = menu(
  'laundry_pos_nav_warehouse',
  of('laundry_store', 'access_list'),
  of('laundry_stock', 'balance_export summary_list warning_edit'),
  of('laundry_stock_transfer', 'list create send receive cancel'),
)
const reports = menu('laundry_pos_nav_reports', of('laundry_report', 'overview orders income members'))
const shifts = menu('laundry_shift', of('laundry_shift', 'list info current open preview close'))
const materials = menu('laundry_pos_nav_materials', of('laundry_site_catalog', 'list'))
const settings = menu(
  'laundry_pos_settings',
  of('laundry_pos_settings', 'account log member order print sms staff store wash'),
  of('laundry_store', 'list info add edit service_edit'),
  of('laundry_order_settings', 'save'),
  of('laundry_rbac', 'role_list user_list user_info user_options user_add user_edit'),
  of('laundry_sms', 'account_read notifications_read'),
  of('laundry_saas_wallet', 'overview logs'),
)
const prices = menu(
  'laundry_service',
  of('laundry_service_category', 'list add edit delete'),
  of('laundry_service_item', 'list add edit delete batch_factory'),
  of('laundry_service_price', 'list add edit delete'),
  of('laundry_service_extra', 'list add edit delete'),
  of('laundry_service_level', 'list add edit delete'),
  of('laundry_wash_method', 'list add edit delete'),
  of('laundry_attribute', 'list add edit delete'),
)

const clerkSettings = menu(
  'laundry_pos_settings',
  of('laundry_pos_settings', 'print store'),
  of('laundry_store', 'info'),
)
const managerSettings = menu(
  'laundry_pos_settings',
  of('laundry_pos_settings', 'log member order print staff store wash'),
  of('laundry_store', 'list info edit service_edit'),
  of('laundry_rbac', 'role_list user_list user_info user_options'),
)
const daily = [counter, holds, orders, members, shifts, materials]

export const chainClerk = [...daily, clerkSettings]
export const chainManager = [...daily, memberMoney, conveyorSetup, partners, warehouse, reports, managerSettings]
export const storeOwner = [
  ...[...daily, memberMoney, conveyorSetup, partners, warehouse, reports],
  ...[marketing, settings, prices],
]

const factoryFloor = menu(
  'laundry_factory',
  of('laundry_factory', 'access_list info outbound_list handover_info handover_scan handover_complete'),
  of('laundry_factory_order', 'list info options out item_image_list item_image_authorize item_image_add'),
  of('laundry_factory_production', 'candidates list info add start start_ready complete cancel'),
  of('laundry_site_catalog', 'list'),
)
const factoryOffice = menu(
  'laundry_factory_office',
  of('laundry_factory', 'edit customer_overview report_overview'),
  of('laundry_factory_account', 'info list log manual_recharge recharge_list'),
  of('laundry_rbac', 'role_list user_list user_info user_options user_add user_edit'),
)

export const factoryWorker = [factoryFloor]
export const factoryAdmin = [factoryFloor, factoryOffice]
