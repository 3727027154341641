import { ElMessage } from 'element-plus'
import { onScopeDispose } from 'vue'
import { openLayers } from './openLayers'

const typable = 'input:not([type="checkbox"], [type="radio"], [readonly]), textarea'
export type TextField = HTMLInputElement | HTMLTextAreaElement
/** One that a text can be typed into. */
export const isTextField = (target: EventTarget | null): target is TextField =>
  target instanceof HTMLElement && target.matches(typable)

/** There a code is text like any other, and Enter makes a line. */
export const isLongText = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && (target.matches('textarea') || target.isContentEditable)

/** A date would read a code as a day some thousand years from now, and nobody remembers a remembered password. */
const figures = '[inputmode], [type="number"], [type="tel"], .el-date-editor input, [autocomplete="current-password"]'
export const isFigure = (field: Element) => field.matches(figures)
export const isList = (field: Element) => field.matches('.el-select input')

type Taker = (code: string) => unknown

interface StrayTaker {
  take: Taker
  /** How many dialogs deep it lies. */
  depth: number
  /** Hears of a code that was scanned into a text, and stays there. Without it, `take` gets that one, too. */
  inText?: Taker
  /** What people are told when something lies over it. */
  refusal: string
}
const strayTakers: StrayTaker[] = []

/** Whose a code is that was scanned with the cursor there: a field's, somebody's who does more with it, or nobody's. */
export function takerOf(target: EventTarget | null): HTMLInputElement | Taker | undefined {
  if (takesCodes(target)) return target
  const staysInText = (isTextField(target) || isLongText(target)) && !isFigure(target) && !isList(target)
  const depth = openLayers().length
  // A dialog that is closing takes none any more.
  const stray = strayTakers.findLast(taker => taker.depth <= depth)
  if (!stray) return staysInText ? ignore : fieldForStrays()
  const isCovered = stray.depth < depth
  if (staysInText && stray.inText) return isCovered ? ignore : stray.inText
  return isCovered ? () => ElMessage.warning({ message: stray.refusal, grouping: true }) : stray.take
}

const ignore = () => {}

/** Lists, dates and fields with an input mode take codes only where they are marked themselves, not with their form. */
export function takesCodes(target: EventTarget | null): target is HTMLInputElement {
  if (!(target instanceof HTMLInputElement) || !isTextField(target)) return false
  return !!target.closest('[data-takes-scans], [inputmode], .el-select, .el-date-editor')?.matches('[data-takes-scans]')
}

/** The one that wants every code of its screen or dialog, unless something lies over it. */
const fieldForStrays = () =>
  [...(openLayers().at(-1) ?? document).querySelectorAll<HTMLInputElement>('[data-takes-scans="all"]')].find(
    field => field.checkVisibility() && !field.matches(':disabled, [inert] *'),
  )

/**
 * The scanner beeps wherever the cursor is. What it reads beside the fields that take codes is taken all the same, and
 * over an open question the worker is told that the garment wasn't.
 */
export function useStrayScans(take: Taker, options: Partial<Omit<StrayTaker, 'take'>> = {}): void {
  const taker = { take, depth: 0, refusal: '刚才扫描的衣物未核验，请先关闭窗口再重新扫描', ...options }
  strayTakers.push(taker)
  onScopeDispose(() => strayTakers.splice(strayTakers.indexOf(taker), 1))
}
