import { wholeNumber } from '../../common/chartAxis'
import { formatMoney } from '../../common/money'
import type { Component } from 'vue'
import type { Compared } from '../../api/reports'
import { comparison, type Tone } from './reportRules'

export interface MetricCard {
  icon: Component
  label: string
  value: string
  change?: { text: string; tone: Tone }
  note: string
}

const opposite = { rising: 'falling', falling: 'rising', neutral: 'neutral' } as const

/** A figure beside the one of the period before. Money comes as text, counts as numbers. */
export function comparedCard(
  icon: Component,
  label: string,
  { current, previous }: Compared<string | number>,
  before: string,
  /** Whether a rise is good (1), bad (-1) or neither. */
  favorable: 1 | -1 | 0 = 1,
): MetricCard {
  const shown = (value: string | number) => (typeof value === 'number' ? wholeNumber(value) : formatMoney(value))
  const { text, tone } = comparison(Number(current), Number(previous))
  return {
    icon,
    label,
    value: shown(current),
    change: { text, tone: favorable === 0 ? 'neutral' : favorable === 1 ? tone : opposite[tone] },
    note: `${before} ${shown(previous)}`,
  }
}
