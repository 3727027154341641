import { ElMessage } from 'element-plus'
import { unansweredPrint } from '../../../bridge/unanswered-print'
import { getOrderItemReadyOptions } from '../../api/garments'
import {
  syncLaundryRefund,
  type CancelResult,
  type LaundryOrderDetail,
  type LaundryOrderItem,
  type OrderRefund,
} from '../../api/orders'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmed } from '../../common/deeds/confirmThen'
import { moneyCents } from '../../common/values/money'
import { remind } from '../../common/reminders/remind'
import { awaitPrint } from '../../printing/awaitPrint'
import { tagOf } from '../../printing/owedPapers'
import { askReason } from '../askReason'
import { countResults, showBatchResult } from '../batchResult'
import { cancelOrder, completeOrder, rackAll } from '../deeds'
import type { OrderDesk } from '../desk/useOrderDesk'
import { printerIsGone, printTag } from '../garmentTags'
import { cancellationOf, completionOf, rackingOf } from '../orderReminders'
import { detailRackCandidates } from '../orderRules'

/** What the drawer's buttons do with the order that it showed when they were pressed. */
export function useOrderActions(desk: Pick<OrderDesk, 'list' | 'drawer' | 'dialog' | 'changes' | 'work'>) {
  /** Begins a message about the order. It has the number if the drawer is closed or shows another order by now. */
  const subjectOf = ({ id, order_no }: LaundryOrderDetail) => (desk.drawer.shows(id) ? '订单' : `订单 ${order_no} `)

  async function complete(order: LaundryOrderDetail): Promise<void> {
    desk.work.dropFetch()
    if (!(await confirmed({ title: '确认取衣', text: '确认顾客已经取走全部衣物并完成订单？' }))) return
    await desk.work.saveAlone(() =>
      carryOut({
        act: () => desk.changes.attempt(order.id, () => completeOrder(order.id)),
        done: () => `${subjectOf(order)}已完成`,
        failure: '完成订单失败',
        name: completionOf(order),
        number: order.order_no,
        reload: () => desk.changes.reloadWith(order.id),
      }),
    )
  }

  async function cancel(order: LaundryOrderDetail): Promise<void> {
    desk.work.dropFetch()
    const isPaid = moneyCents(order.paid_amount) > 0
    const reason = await askReason({
      title: `取消订单 · ${order.order_no}`,
      text: isPaid
        ? '请确认衣物尚未开始洗护。取消后将停止处理全部衣物，并对这笔第三方付款申请原路全额退款。退款到账以支付平台结果为准。'
        : '请确认衣物尚未开始洗护。取消后将停止处理全部衣物，订单记录会保留。',
      yes: isPaid ? '确认取消并申请退款' : '确认取消',
      no: '返回',
      placeholder: '请填写取消原因',
      complaint: '请填写1～255字的取消原因',
      longest: 255,
      multiline: true,
    })
    if (!reason) return
    await desk.work.saveAlone(() =>
      carryOut({
        async act() {
          const result = await desk.changes.attempt(order.id, () => cancelOrder(order.id, reason))
          tellCancelled(order, subjectOf(order), result)
        },
        failure: '取消订单失败',
        name: cancellationOf(order),
        number: order.order_no,
        reload: () => rereadQuietly(order.id),
      }),
    )
  }

  const refreshRefund = (order: LaundryOrderDetail, refund: OrderRefund) =>
    desk.work.saveAlone(() =>
      carryOut({
        act: () => syncLaundryRefund(order.id, refund.id),
        failure: '退款状态刷新失败',
        name: `刷新订单 ${order.order_no} 的退款状态`,
        number: order.order_no,
        reload: () => rereadQuietly(order.id),
      }),
    )

  const rereadQuietly = (orderId: number) =>
    Promise.all([
      desk.changes.readAgain({ orderId, warning: '订单详情刷新失败，请重新打开查看最新状态' }),
      desk.list.refresh(),
    ])

  async function rackAllInDetail(order: LaundryOrderDetail): Promise<void> {
    const garments = detailRackCandidates(order)
    if (!garments.length) return
    desk.work.dropFetch()
    let outcome: Awaited<ReturnType<typeof rackAll>> | undefined
    await desk.work.saveBatchAlone(async () => {
      const isPut = await confirmed({
        title: '批量确认存放',
        text: `确认这 ${garments.length} 件衣物已实际放入普通待取区？适用输送线的衣物须逐件选择挂位，批量请求会逐件校验并拒绝跳过挂位。`,
        yes: '已放好，确认存放',
      })
      if (!isPut || !desk.drawer.shows(order.id)) return
      outcome = await rackAll(
        order,
        garments.map(({ id }) => id),
      )
      await Promise.all([
        desk.list.load(),
        desk.changes.readAgain({ orderId: order.id, warning: '订单详情刷新失败，请重新打开查看最新上挂状态' }),
      ])
    })
    // The buttons can be pressed again while the tags are printed.
    if (outcome) await tellRacked(order, outcome)
  }

  /** Opens the dialog for storing one garment, which needs no scan then. */
  async function markReady(order: LaundryOrderDetail, item: LaundryOrderItem): Promise<void> {
    const ready_options = await desk.work.fetchFor(
      `ready-${item.id}`,
      () => getOrderItemReadyOptions(item.id),
      '存放选项加载失败',
    )
    if (!ready_options) return
    const { id: item_id, item_code, service_name, item_status, process_mode, factory_status, rack_status } = item
    const { id: order_id, order_no, order_status, store_id } = order
    desk.dialog.open({
      name: 'ready',
      garment: {
        qr_code: '',
        item_id,
        item_code,
        service_name,
        item_status,
        process_mode,
        factory_status,
        rack_status,
        conveyor_id: null,
        conveyor_slot_id: null,
        order_id,
        order_no,
        order_status,
        store_id,
        ready_options,
      },
    })
  }

  return { complete, cancel, refreshRefund, rackAllInDetail, markReady }
}

function tellCancelled({ order_no }: LaundryOrderDetail, subject: string, { refund }: CancelResult): void {
  if (!refund) ElMessage.success(`${subject}已取消`)
  else if (refund.status === 'SUCCESS') ElMessage.success(`${subject}已取消，退款成功`)
  else if (refund.status === 'PENDING') ElMessage.warning(`${subject}已取消，退款正在处理，请稍后查看退款进度`)
  else remind(`订单 ${order_no} 已取消，但退款未成功，请联系管理员处理`, { number: order_no })
}

/** Prints the tags first. Then it tells what became of each garment, and at last whether some weren't reached. */
async function tellRacked(
  order: LaundryOrderDetail,
  { results, untagged, failure }: Awaited<ReturnType<typeof rackAll>>,
): Promise<void> {
  const { order_no, items, store_id } = order
  const labels = new Map(items.map(({ id, item_code, service_name }) => [id, item_code || service_name]))
  async function printTags(): Promise<string> {
    for (const id of untagged) {
      const reason = await printTag(id, store_id)
      const hint = reason === unansweredPrint || reason === printerIsGone ? `。${reason}` : ''
      // A reminder for each garment, which ends when its own tag is printed. They are shown as one line.
      const number = labels.get(id) ?? String(id)
      if (reason) remind(`上挂已完成，但以下衣物标签打印失败：${number}${hint}`, { about: tagOf(id), number })
    }
    // Nothing is left to say: each failure has its reminder.
    return ''
  }
  await awaitPrint(printTags(), `订单 ${order_no}`, { number: order_no })
  if (results.length) await showBatchResult(countResults(results), labels)
  if (!failure) return
  remind(`订单 ${order_no}：上挂请求中断，请核对订单中的未上挂衣物后重试`, {
    about: rackingOf(order),
    number: order_no,
  })
}
