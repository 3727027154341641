import { Box, Calendar, CircleCheck, Download, Tickets, Upload } from '@element-plus/icons-vue'

/** The buttons' texts, and what each filters the manual by. */
const tutorials = {
  FACTORY: [
    { icon: Download, label: '入厂签收', keyword: '入厂' },
    { icon: CircleCheck, label: '批量加工', keyword: '加工' },
    { icon: Upload, label: '出厂交接', keyword: '出厂' },
  ],
  STORE: [
    { icon: Tickets, label: '收衣教程', keyword: '收衣' },
    { icon: Box, label: '取衣教程', keyword: '取衣' },
    { icon: Calendar, label: '订单教程', keyword: '订单' },
  ],
}

const topics = {
  FACTORY: ['工厂签收与交接', '批量开始加工', '加工完成与出厂', '结算与预付账户'],
  STORE: ['收衣开单与收款', '订单上挂与取衣', '服务价格配置', '会员添加'],
}

export const helpTopics = (isFactory: boolean) => {
  const workspace = isFactory ? 'FACTORY' : 'STORE'
  return { tutorials: tutorials[workspace], topics: topics[workspace] }
}

const pageNames: Partial<Record<string, string>> = {
  home: '首页',
  'order-create': '收衣开单',
  orders: '订单管理',
  holds: '挂单管理',
  member: '会员管理',
  reports: '报表',
  materials: '资料',
  settings: '设置',
  shifts: '门店交班',
  'factory-home': '工厂首页',
  'factory-inbound': '入厂',
  'factory-orders': '工单',
  'factory-production': '加工',
  'factory-outbound': '出厂',
  'factory-settlement': '结算',
}

export const pageName = (route: unknown) => pageNames[String(route)] ?? '当前页面'
