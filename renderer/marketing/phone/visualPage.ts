import type { MarketingActivityDetail, MarketingTemplate } from '../../api/marketing'

/** A page for customers, as the platform's editor writes it. Any field may be missing or of another type. */
export interface VisualPage {
  schema_version: 1
  global: Fields
  blocks: VisualBlock[]
}

export interface VisualBlock {
  id: string
  type: string
  props?: Fields | null
  style?: Fields | null
}

export type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
export const recordOf = (value: unknown): Fields => (isRecord(value) ? value : {})
export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The page; undefined if it has a form that can't be drawn here. */
export function normalizeVisualPage(value: unknown): VisualPage | undefined {
  const page = recordOf(value)
  const isUsable = page.schema_version === 1 && Array.isArray(page.blocks) && !!page.global
  return isUsable ? ({ ...page, blocks: listOf(page.blocks).filter(isRecord) } as unknown as VisualPage) : undefined
}

const pageIn = (template: MarketingTemplate | undefined) => recordOf(template?.template_config_json).visual_page
export const templateVisualPage = (template: MarketingTemplate) => normalizeVisualPage(pageIn(template))
export const activityVisualPage = (activity: MarketingActivityDetail | undefined) =>
  normalizeVisualPage(pageIn(activity?.template_snapshot?.template))
/** Counts the blocks, even of a page that can't be drawn here. */
export const templateBlockCount = (template: MarketingTemplate) => listOf(recordOf(pageIn(template)).blocks).length

/** Values for placeholders such as {{purchase_price}}. */
export type PreviewValues = Record<string, unknown>

/** The template's own figures, or examples where it has none. */
export const templatePreviewValues = ({ template_config_json: config }: MarketingTemplate): PreviewValues => ({
  purchase_price: config?.purchase_price ?? '9.90',
  market_price: config?.market_price ?? '29.90',
  benefit_quantity: config?.benefit_quantity ?? 1,
  per_member_limit: config?.per_member_limit ?? 1,
  start_time: '2026-10-01',
  end_time: '2026-10-31',
})

export const activityPreviewValues = (activity: MarketingActivityDetail | undefined): PreviewValues => ({
  purchase_price: activity?.rule?.purchase_price ?? '0.00',
  market_price: activity?.rule?.market_price ?? '0.00',
  benefit_quantity: activity?.rule?.benefit_quantity ?? 0,
  per_member_limit: activity?.per_member_limit ?? 0,
  start_time: previewDate(activity?.start_time),
  end_time: previewDate(activity?.end_time),
})

const days = new Intl.DateTimeFormat('zh-CN', { year: 'numeric', month: '2-digit', day: '2-digit' })
const previewDate = (seconds: number | null | undefined) =>
  seconds ? days.format(seconds * 1000).replaceAll('/', '-') : '不限'

/** Replaces the placeholders in a text of the page. */
export const previewText = (text: unknown, values: PreviewValues): string =>
  String(text ?? '').replace(/\{\{(\w+)\}\}/g, (_, key: string) =>
    String((Object.hasOwn(values, key) ? values[key] : null) ?? '--'),
  )

/** The field's number, or the fallback if it has none. Null and an empty text count as 0. */
export function numberValue(value: unknown, fallback: number): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : fallback
}

/** The field's text, or the fallback if it is empty. */
export const textValue = (value: unknown, fallback: string) => (value ? String(value) : fallback)
const px = (value: unknown, fallback: number) => `${numberValue(value, fallback)}px`

/** Types of blocks that take the page's whole width. */
const wide = ['image', 'rich_text', 'editable_poster']

export function blockStyle(block: VisualBlock) {
  const style = recordOf(block.style)
  return {
    backgroundColor: textValue(style.background_color, 'transparent'),
    color: textValue(style.text_color, 'inherit'),
    fontSize: px(style.font_size, 14),
    fontWeight: numberValue(style.font_weight, 400),
    textAlign: textValue(style.text_align, 'left') as 'left',
    padding: `${px(style.padding_top, 0)} ${wide.includes(block.type) ? 0 : '16px'} ${px(style.padding_bottom, 0)}`,
    margin: `${px(style.margin_top, 0)} 0 ${px(style.margin_bottom, 12)}`,
    borderRadius: px(style.border_radius, 0),
  }
}

export function buttonStyle(block: VisualBlock) {
  const style = recordOf(block.style)
  return {
    backgroundColor: textValue(style.accent_color, '#3157f7'),
    color: textValue(style.text_color, '#fff'),
    height: px(style.button_height, 44),
    borderRadius: px(style.border_radius, 22),
    fontSize: px(style.font_size, 15),
    fontWeight: numberValue(style.font_weight, 600),
  }
}
