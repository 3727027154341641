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

/** What a panel may take from the page. */
interface SettingsPage {
  /** Also the stores that the header lets choose from, and the chosen one. */
  info: StoreInfo
  systemTab: SystemTab
  /** Also for a panel that lacks the tab of the address: it answers with the one that it shows. */
  selectSystemTab: (tab: SystemTab) => void
}

/** What a panel exposes for the header's button. */
export interface SavedPanel {
  /** Always settles, and tells by itself how it went. */
  save: () => Promise<unknown>
  /** False: there is nothing to save yet. Nothing is saved before a panel with `saveKeys` has said so. */
  canSave?: boolean
}

/** A section as one workspace has it: the keys that it asks for, and what it shows. */
interface Offer extends PosRouteMeta {
  /** In place of the row's. */
  label?: string
  panel: Component
  props?: (page: SettingsPage) => Record<string, unknown>
  /** The panel is a `SavedPanel`, to be saved by who holds one of the keys; none: by everybody. */
  saveKeys?: string[]
}

interface SectionRow {
  key: SettingsSectionKey
  label: string
  icon: Component
  title?: string
  description?: string
  /** It is about one store, which the header lets choose. */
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

/** Every section in the menu's order. */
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
      props: ({ info }) => ({ refreshChoice: info.refreshStores }),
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

/** A row as the user's workspace has it. */
export type SettingsSection = Omit<SectionRow, WorkspaceType> & Offer
