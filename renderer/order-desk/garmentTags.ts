// A garment's tag is printed when the garment has its place. The answer that says so can get lost, or the program may end
// before it comes. So the tag is owed from when the place is sent, and whoever first learns that the garment is ready
// prints it: the one who has sent the place, a scan, or an order that is read.
import type { LaundryOrder, LaundryOrderItem } from '../api/orders'
import { keptList } from '../common/reminders/keptList'
import { remind } from '../common/reminders/remind'
import { errorText } from '../common/values/errorText'
import { isRefusal } from '../core/client'
import { useAuthStore } from '../core/useAuthStore'
import { autoPrintGarmentTag, skipReasons } from '../printing/autoPrint'
import { awaitPrint } from '../printing/awaitPrint'
import { tagOf } from '../printing/owedPapers'

/** The ids of garments, also after a restart. */
const owed = keptList<number>('owed-tags')

/** True if the garment's tag is owed. The caller prints it, and nobody else does. */
export function takeTag(itemId: number): boolean {
  const isOwed = owed.value.includes(itemId)
  if (isOwed) owed.value = owed.value.filter(id => id !== itemId)
  return isOwed
}

/** Puts garments in their places, and owes their tags unless that is refused. */
export async function placing<Answer>(itemIds: readonly number[], place: () => Promise<Answer>): Promise<Answer> {
  owed.value = [...owed.value, ...itemIds]
  try {
    return await place()
  } catch (error) {
    if (isRefusal(error)) itemIds.forEach(takeTag)
    throw error
  }
}

export const printerIsGone = '系统未检测到已配置打印机，自动打印已跳过'

/** Prints the garment's tag, where the store's printer is set to do so. Answers with what went wrong. */
export async function printTag(itemId: number, storeId: number): Promise<string> {
  try {
    const { attempted, success, message } = await autoPrintGarmentTag(itemId, useAuthStore().siteId, storeId)
    if (message === skipReasons.notInstalled) return printerIsGone
    return attempted && !success ? message || '打印失败' : ''
  } catch (error) {
    return errorText(error, '打印失败')
  }
}

/** Prints the tag of a garment that has its place. If that fails, a reminder says so. */
export async function tagStored({ id, item_code }: Pick<LaundryOrderItem, 'id' | 'item_code'>, storeId: number) {
  const number = item_code || `#${id}`
  const name = `衣物 ${number}`
  const printed = printTag(id, storeId).then(failure => failure && `${name} 已存放，但标签自动打印失败：${failure}`)
  const complaint = await awaitPrint(printed, name, { about: tagOf(id), number })
  if (complaint) remind(complaint, { about: tagOf(id), number })
}

/** Prints the owed tags of the garments that these orders show ready. */
export async function printOwedTags(orders: readonly LaundryOrder[]): Promise<void> {
  for (const { items, store_id } of orders) {
    for (const item of items) {
      if (item.item_status === 'READY' && takeTag(item.id)) await tagStored(item, store_id)
    }
  }
}
