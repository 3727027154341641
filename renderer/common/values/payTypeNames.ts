import type { PayType } from '../../api/orders'

export const payTypeNames: Record<PayType, string> = {
  CASH: '现金',
  WECHAT: '微信',
  ALIPAY: '支付宝',
  BALANCE: '余额',
  POINTS: '积分',
  OTHER: '其他',
  MARKETING_PREPAID: '营销权益预付',
}
