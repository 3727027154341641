import { ElMessage } from 'element-plus'
import { onScopeDispose } from 'vue'
import { openLayers } from './openLayers'

const typable = 'input:not([type="checkbox"], [type="radio"], [readonly]), textarea'
export type TextField = HTMLInputElement | HTMLTextAreaElement
export const isTextField = (target: EventTarget | null): target is TextField =>
  target instanceof HTMLElement && target.matches(typable)

/** In a long text a code is text like any other, and Enter begins a new line. */
export const isLongText = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && (target.matches('textarea') || target.isContentEditable)

/**
 * Fields that get back what they held when a code was typed into them, unless they take codes: a date field would read
 * the code as some day in the far future, and nobody knows a remembered password by heart.
 */
const protectedFields = [
  '[inputmode="decimal"], [inputmode="numeric"], [inputmode="tel"], [type="number"], [type="tel"]',
  '.el-date-editor input, [autocomplete="current-password"], [data-takes-scans="no"]',
].join()
export const refusesCodes = (field: Element) => field.matches(protectedFields)
export const isList = (field: Element) => field.matches('.el-select input')

type Taker = (code: string) => unknown

interface StrayTaker {
  take: Taker
  /** How many dialogs are open where the codes are taken: 0 on a screen, 1 in a dialog over it. */
  depth: number
  /** What the user is told when a dialog lies over the screen that takes the codes. */
  refusal: string
}
const strayTakers: StrayTaker[] = []

/** Who gets a code that was scanned with the cursor in `target`: a field, a function, or nobody. */
export function takerOf(target: EventTarget | null): HTMLInputElement | Taker | undefined {
  if (takesCodes(target)) return target
  const staysInText = (isTextField(target) || isLongText(target)) && !refusesCodes(target) && !isList(target)
  const depth = openLayers().length
  // A dialog that is closing no longer counts as open, so it gets no codes.
  const stray = strayTakers.findLast(taker => taker.depth <= depth)
  if (!stray) return staysInText ? ignore : fieldForStrays()
  const isCovered = stray.depth < depth
  return isCovered ? () => ElMessage.warning({ message: stray.refusal, grouping: true }) : stray.take
}

const ignore = () => {}

/**
 * Whether the field takes codes: `data-takes-scans` stands on it or around it. Lists and dates take codes only if they
 * are marked themselves.
 */
export function takesCodes(target: EventTarget | null): target is HTMLInputElement {
  if (!(target instanceof HTMLInputElement) || !isTextField(target)) return false
  const marked = target.closest('[data-takes-scans], .el-select, .el-date-editor')
  return !!marked?.matches('[data-takes-scans]:not([data-takes-scans="no"])')
}

/** The field that wants every code of its screen or dialog. While a dialog is open, only its own field counts. */
const fieldForStrays = () =>
  [...(openLayers().at(-1) ?? document).querySelectorAll<HTMLInputElement>('[data-takes-scans="all"]')].find(
    field => field.checkVisibility() && !field.matches(':disabled, [inert] *'),
  )

/**
 * Gives `take` the codes that were scanned while the cursor was elsewhere. The scanner beeps in any case, and the
 * worker believes that the garment was taken. If it wasn't, because a dialog is open, they are told.
 */
export function useStrayScans(take: Taker, options: Partial<Omit<StrayTaker, 'take'>> = {}): void {
  const taker = { take, depth: 0, refusal: '刚才扫描的衣物未核验，请先关闭窗口再重新扫描', ...options }
  strayTakers.push(taker)
  onScopeDispose(() => strayTakers.splice(strayTakers.indexOf(taker), 1))
}
