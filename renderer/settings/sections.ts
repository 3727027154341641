import {
  Coin,
  Connection,
  Document,
  GoodsFilled,
  Message,
  Printer,
  Setting,
  Shop,
  User,
  UserFilled,
} from '@element-plus/icons-vue'
import { type Component, defineAsyncComponent } from 'vue'
import type { PosRouteMeta } from '../core/permissions'
import type { WorkspaceType } from '../core/workspace'
import StoreInfoPanel from './store-info/StoreInfoPanel.vue'
import type { StoreInfo } from './store-info/useStoreInfo'

export type SettingsSectionKey =
  'store' | 'storeManage' | 'account' | 'wash' | 'partner' | 'order' | 'print' | 'sms' | 'member' | 'staff' | 'system'

export type SystemTab = 'base' | 'update' | 'log'

/** What the settings page offers to its panels. */
interface SettingsPage {
  /** The store's record, the stores that the page's header offers, and the chosen one. */
  info: StoreInfo
  systemTab: SystemTab
  /** Chooses a tab. A panel also calls it when it lacks the requested tab, and shows another one. */
  selectSystemTab: (tab: SystemTab) => void
}

/** What a panel exposes to the save button in the page's header. */
export interface SavedPanel {
  /** Never rejects: the panel itself tells how the save went. */
  save: () => Promise<unknown>
  /** False as long as there is nothing to save. Undefined counts as false, too, if the section names any `saveKeys`. */
  canSave?: boolean
}

/** How a section looks in one kind of workspace: the permissions that it needs, and its panel. */
interface Offer extends PosRouteMeta {
  /** Replaces the row's label. */
  label?: string
  panel: Component
  props?: (page: SettingsPage) => Record<string, unknown>
  /** If given, the panel is a `SavedPanel`, saved by users who hold one of these keys; if empty, by everybody. */
  saveKeys?: string[]
}

interface SectionRow {
  key: SettingsSectionKey
  label: string
  icon: Component
  title?: string
  description?: string
  /** The page's header offers the choice of a store. Not every panel depends on it: order rules are the whole site's. */
  storePicker?: boolean
  STORE?: Offer
  FACTORY?: Offer
}

const accountPanel = defineAsyncComponent(() => import('./account/SettingsAccountPanel.vue'))
const smsPanel = defineAsyncComponent(() => import('./sms/SettingsSmsPanel.vue'))
const staffPanel = defineAsyncComponent(() => import('./staff/SettingsStaffPanel.vue'))
const washPanel = defineAsyncComponent(() => import('../catalogue/SettingsWashPanel.vue'))
const systemPanel = defineAsyncComponent(() => import('./system/SettingsSystemPanel.vue'))
const systemProps = ({ info, systemTab, selectSystemTab }: SettingsPage) => ({
  stores: info.stores,
  selectedTab: systemTab,
  onTabChange: selectSystemTab,
})

/** All sections, in the order of the menu. */
export const sectionRows: SectionRow[] = [
  {
    key: 'store',
    label: '门店信息',
    icon: Shop,
    storePicker: true,
    STORE: {
      posMenuPermission: 'laundry_pos_settings_store',
      posPermissions: ['laundry_store_access_list', 'laundry_store_info'],
      posPermissionMode: 'all',
      panel: StoreInfoPanel,
      props: ({ info }) => ({ info }),
      saveKeys: ['laundry_store_edit'],
    },
    FACTORY: {
      label: '工厂信息',
      posPermissions: ['laundry_factory_info'],
      panel: defineAsyncComponent(() => import('./factory-info/FactoryInfoSettingsPanel.vue')),
      saveKeys: ['laundry_factory_edit'],
    },
  },
  {
    key: 'storeManage',
    label: '门店管理',
    icon: Shop,
    title: '门店管理',
    description: '管理当前连锁品牌的经营门店',
    STORE: {
      posMenuPermission: 'laundry_pos_settings_store',
      posPermissions: ['laundry_store_list', 'laundry_store_info'],
      posPermissionMode: 'all',
      panel: defineAsyncComponent(() => import('./store-management/SettingsStoreManagementPanel.vue')),
      props: ({ info }) => ({ refreshStores: info.refreshStores }),
    },
  },
  {
    key: 'account',
    label: '账户中心',
    icon: Coin,
    STORE: {
      posMenuPermission: 'laundry_pos_settings_account',
      posPermissions: ['laundry_saas_wallet_overview', 'laundry_saas_wallet_logs'],
      posPermissionMode: 'all',
      panel: accountPanel,
    },
    FACTORY: {
      posPermissions: ['laundry_saas_wallet_overview', 'laundry_saas_wallet_logs'],
      posPermissionMode: 'all',
      panel: accountPanel,
    },
  },
  {
    key: 'wash',
    label: '洗护设置',
    icon: GoodsFilled,
    storePicker: true,
    STORE: {
      posMenuPermission: 'laundry_pos_settings_wash',
      posPermissions: [
        'laundry_service_category_list',
        'laundry_service_item_list',
        'laundry_service_price_list',
        'laundry_wash_method_add',
        'laundry_wash_method_edit',
        'laundry_wash_method_delete',
        'laundry_service_level_add',
        'laundry_service_level_edit',
        'laundry_service_level_delete',
        'laundry_service_extra_list',
        'laundry_attribute_add',
        'laundry_attribute_edit',
        'laundry_attribute_delete',
      ],
      panel: washPanel,
    },
    FACTORY: { panel: washPanel, props: () => ({ factoryMode: true }) },
  },
  {
    key: 'partner',
    label: '代洗合作',
    icon: Connection,
    title: '代洗合作',
    description: '查看本店对接信息、合作工厂、价目方案及预付账户',
    STORE: {
      posMenuPermission: 'laundry_factory_partner_manage',
      posPermissions: ['laundry_factory_partner_options', 'laundry_factory_partner_list'],
      posPermissionMode: 'all',
      panel: defineAsyncComponent(() => import('../factory-partners/store-side/SettingsFactoryPartnerPanel.vue')),
    },
  },
  {
    key: 'order',
    label: '订单设置',
    icon: Document,
    title: '订单设置',
    description: '配置门店开单、洗护流程及取衣相关规则',
    storePicker: true,
    STORE: {
      posMenuPermission: 'laundry_pos_settings_order',
      posPermissions: ['laundry_order_settings_save'],
      panel: defineAsyncComponent(() => import('./order-rules/SettingsOrderPanel.vue')),
      saveKeys: ['laundry_order_settings_save'],
    },
  },
  {
    key: 'print',
    label: '打印设置',
    icon: Printer,
    storePicker: true,
    STORE: {
      panel: defineAsyncComponent(() => import('../printing/SettingsPrintPanel.vue')),
      props: ({ info }) => ({ storeId: info.selectedStoreId }),
      saveKeys: [],
    },
    FACTORY: {
      panel: defineAsyncComponent(() => import('../printing/FactoryPrintSettingsPanel.vue')),
      saveKeys: [],
    },
  },
  {
    key: 'sms',
    label: '短信中心',
    icon: Message,
    STORE: {
      posMenuPermission: 'laundry_pos_settings_sms',
      posPermissions: ['laundry_sms_notifications_read', 'laundry_sms_account_read', 'sms_notice_records'],
      panel: smsPanel,
    },
    FACTORY: { panel: smsPanel, props: () => ({ factoryMode: true }) },
  },
  {
    key: 'member',
    label: '会员设置',
    icon: UserFilled,
    STORE: {
      posMenuPermission: 'laundry_pos_settings_member',
      posPermissions: ['laundry_member_level_list'],
      panel: defineAsyncComponent(() => import('../members/levels/SettingsMemberPanel.vue')),
    },
  },
  {
    key: 'staff',
    label: '员工与权限',
    icon: User,
    STORE: {
      posMenuPermission: 'laundry_pos_settings_staff',
      posPermissions: ['laundry_rbac_user_list', 'laundry_rbac_role_list'],
      panel: staffPanel,
    },
    FACTORY: { panel: staffPanel, props: () => ({ factoryMode: true }) },
  },
  {
    key: 'system',
    label: '系统参数',
    icon: Setting,
    storePicker: true,
    STORE: { panel: systemPanel, props: systemProps, saveKeys: [] },
    FACTORY: { panel: systemPanel, props: page => ({ ...systemProps(page), factoryMode: true }), saveKeys: [] },
  },
]

/** A section as it looks in the user's workspace. */
export type SettingsSection = Omit<SectionRow, WorkspaceType> & Offer
