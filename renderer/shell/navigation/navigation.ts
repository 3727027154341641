import {
  Box,
  Calendar,
  CircleCheck,
  Coin,
  DataAnalysis,
  Document,
  Download,
  FolderOpened,
  Histogram,
  HomeFilled,
  Promotion,
  Setting,
  Upload,
  UserFilled,
} from '@element-plus/icons-vue'
import type { Component } from 'vue'
import GarmentIcon from './GarmentIcon.vue'

export interface NavigationEntry {
  label: string
  icon: Component
  route: string
  /** Opens in the entry's place for those who may not open the entry's own route. */
  instead?: string
  /** Routes without an entry of their own. This entry is marked while one of them is open. */
  covers?: string[]
}

export const retailNavigation: NavigationEntry[] = [
  { label: '首页', icon: HomeFilled, route: 'home', covers: ['messages'] },
  { label: '收衣', icon: GarmentIcon, route: 'order-create', covers: ['order-photo'] },
  { label: '挂单', icon: Document, route: 'holds' },
  { label: '订单', icon: Calendar, route: 'orders' },
  { label: '会员', icon: UserFilled, route: 'member' },
  { label: '营销', icon: Promotion, route: 'marketing' },
  { label: '仓库', icon: Box, route: 'warehouse' },
  { label: '报表', icon: Histogram, route: 'reports', covers: ['shifts'] },
  { label: '资料', icon: FolderOpened, route: 'materials' },
  { label: '设置', icon: Setting, route: 'settings' },
]

export const factoryNavigation: NavigationEntry[] = [
  { label: '首页', icon: HomeFilled, route: 'factory-home', covers: ['factory-messages'] },
  { label: '客户', icon: UserFilled, route: 'factory-customers' },
  { label: '入厂', icon: Download, route: 'factory-inbound' },
  {
    label: '加工',
    icon: CircleCheck,
    route: 'factory-production',
    instead: 'factory-orders',
    covers: ['factory-orders'],
  },
  { label: '出厂', icon: Upload, route: 'factory-outbound' },
  { label: '报表', icon: DataAnalysis, route: 'factory-reports' },
  { label: '结算', icon: Coin, route: 'factory-settlement' },
  { label: '资料', icon: FolderOpened, route: 'factory-materials' },
  { label: '设置', icon: Setting, route: 'factory-settings' },
]

/** The route that a click on the entry opens; none: the entry isn't shown. */
export const navigationTarget = ({ route, instead }: NavigationEntry, canOpen: (route: string) => boolean) =>
  [route, instead].find(name => name !== undefined && canOpen(name))

export const isActiveEntry = ({ route, covers = [] }: NavigationEntry, current: unknown) =>
  [route, ...covers].some(name => name === current)
