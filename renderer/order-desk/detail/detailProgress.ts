import type { LaundryOrderDetail } from '../../api/orders'
import { canRecordPayment, completedCount, isSettled, rackedCount } from '../orderRules'
import { factoryProgressText } from '../orderTexts'

interface Progress {
  tone: 'info' | 'primary' | 'success' | 'danger'
  text?: string
  percentage?: number
  hint?: string
}

/** How far the order is, and what stands in its way. */
export function detailProgress(order: LaundryOrderDetail, usesConveyor: boolean): Progress {
  switch (order.order_status) {
    case 'PROCESSING':
    case 'PARTIAL_READY': {
      const racked = rackedCount(order)
      const total = order.items.filter(({ item_status }) => item_status !== 'CANCELLED').length
      return {
        tone: 'primary',
        text: `已上挂 ${racked} / ${total} 件`,
        percentage: total ? Math.round((racked * 100) / total) : undefined,
        hint: usesConveyor ? '适用输送线的衣物需逐件选择挂位。' : factoryProgressText(order.items),
      }
    }
    case 'READY':
      return {
        tone: 'success',
        text: `待取 ${order.items.filter(({ item_status }) => item_status === 'READY').length} 件`,
        hint: isSettled(order)
          ? undefined
          : canRecordPayment(order)
            ? '补款后即可办理取衣。'
            : '请核对退款和支付记录。',
      }
    case 'COMPLETED':
      return { tone: 'success', text: `已取 ${completedCount(order)} 件` }
    case 'ABNORMAL':
      return { tone: 'danger', hint: '请查看衣物明细和状态时间线。' }
    default:
      return { tone: 'info' }
  }
}
