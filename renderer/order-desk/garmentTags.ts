// A garment's tag is printed when the garment is put in its place. If no answer comes, it may have its place all the
// same: the tag is owed then, and printed as soon as a scan or an order shows the garment ready.
import type { LaundryOrderItem } from '../api/orders'
import { keptList } from '../common/reminders/keptList'
import { remind } from '../common/reminders/remind'
import { errorText } from '../common/values/errorText'
import { isRefusal } from '../core/client'
import { useAuthStore } from '../core/useAuthStore'
import { autoPrintGarmentTag, skipReasons } from '../printing/autoPrint'
import { awaitPrint } from '../printing/awaitPrint'
import { tagOf } from '../printing/owedPapers'

/** The tags of garments in doubt: nobody has answered whether they have their place. */
const tags = new Map<number, 'owed' | 'printed'>()

export const isInDoubt = (itemId: number): boolean => tags.has(itemId)

export function oweTag(itemId: number): void {
  if (!tags.has(itemId)) tags.set(itemId, 'owed')
}

/** The garments of each placement that is under way. After a restart their tags are owed, since no answer came. */
const underWay = keptList<readonly number[]>('garments-on-their-way')
underWay.value.flat().forEach(oweTag)
underWay.value = []

const isBeingPlaced = (itemId: number) => underWay.value.some(itemIds => itemIds.includes(itemId))

/** Places garments whose tags are to be printed. If no answer comes, the tags are owed. */
export async function placing<Answer>(itemIds: readonly number[], place: () => Promise<Answer>): Promise<Answer> {
  underWay.value = [...underWay.value, itemIds]
  try {
    return await place()
  } catch (error) {
    if (!isRefusal(error)) itemIds.forEach(oweTag)
    throw error
  } finally {
    underWay.value = underWay.value.filter(others => others !== itemIds)
  }
}

/**
 * For a garment that is seen to be ready: true when its tag is to be printed now. That is so only once, and not while
 * the garment is being placed again, since that will print it.
 */
export function takeOwedTag(itemId: number): boolean {
  if (isBeingPlaced(itemId) || tags.get(itemId) !== 'owed') return false
  tags.set(itemId, 'printed')
  return true
}

/** For a garment whose placement was answered, which ends the doubt: true when its tag is to be printed now. */
export function takeTag(itemId: number, isNew: boolean): boolean {
  const isDue = isNew || takeOwedTag(itemId)
  if (isDue) tags.set(itemId, 'printed')
  // Another try that is still under way will find the garment ready, and is to print no second tag.
  if (!isBeingPlaced(itemId)) tags.delete(itemId)
  return isDue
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
