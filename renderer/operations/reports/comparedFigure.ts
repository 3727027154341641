import type { Component } from 'vue'
import type { Compared } from '../../api/reports'
import { formatMoney } from '../../common/values/money'
import type { Figure } from '../../common/reports/FigureCards.vue'
import { wholeNumber } from '../../common/values/wholeNumber'
import { againstPeriodBefore } from './reportRules'

/** A figure beside the one of the period before. Money comes as text, counts as numbers. */
export function comparedFigure(
  icon: Component,
  label: string,
  { current, previous }: Compared<string | number>,
  before: string,
  /** Whether a rise is good (1), bad (-1) or neither. */
  favorable: 1 | -1 | 0 = 1,
): Figure {
  const shown = (value: string | number) => (typeof value === 'number' ? wholeNumber(value) : formatMoney(value))
  const { text, tone } = againstPeriodBefore(Number(current), Number(previous))
  const isNeutral = tone === 'neutral' || favorable === 0
  return {
    icon,
    label,
    value: shown(current),
    change: { text, tone: isNeutral ? 'neutral' : (tone === 'rising') === (favorable === 1) ? 'good' : 'bad' },
    note: `${before} ${shown(previous)}`,
  }
}
