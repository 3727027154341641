import { expect, test } from 'vitest'
import { posterOf } from './poster'
import { blockStyle, normalizeVisualPage, numberValue, previewText } from './visualPage'

test.each([
  ['¥{{purchase_price}}', '¥9.90'],
  ['{{quantity}} 次', '0 次'],
  ['{{empty}}|{{PURCHASE_PRICE}}|{{constructor}}', '|--|--'],
  ['{{ purchase_price }} {quantity} {{a-b}}', '{{ purchase_price }} {quantity} {{a-b}}'],
  ['{{nested}}', '{{purchase_price}}'],
  [undefined, ''],
  [9.9, '9.9'],
])('%s reads %s', (text, shown) => {
  const values = { purchase_price: '9.90', quantity: 0, empty: '', nested: '{{purchase_price}}' }
  expect(previewText(text, values)).toBe(shown)
})

test('numbers are read, whatever holds them', () => {
  expect([18, '18', ' 18 ', '18px', undefined, null, ''].map(value => numberValue(value, 14))).toEqual([
    18, 18, 18, 14, 14, 0, 0,
  ])
  const fontSizes = [{ font_size: null }, null].map(style => blockStyle({ id: '1', type: 'text', style }).fontSize)
  expect(fontSizes).toEqual(['0px', '14px'])
})

test('only pages of the first version, with blocks and settings, are drawn', () => {
  const page = { schema_version: 1, global: {}, blocks: [] }
  const others = [{ ...page, schema_version: '1' }, { ...page, blocks: {} }, { ...page, global: null }, null]
  expect([page, ...others].map(value => !!normalizeVisualPage(value))).toEqual([true, false, false, false, false])
  const block = { id: '1', type: 'text' }
  expect(normalizeVisualPage({ ...page, blocks: [null, block] })?.blocks).toEqual([block])
})

test('a poster’s lengths follow its width; a thin outline and small letters stay legible', () => {
  const shadow = { enabled: true, offset_x: 750, color: 'red' }
  const outlined = { font_size: 10, text_effect: { shadow, outer_stroke: { enabled: true, width: 1 } } }
  const plain = { left: 375, text_effect: { shadow, outer_stroke: { enabled: true, width: 0 } } }
  const { style, layers } = posterOf({ layers: [outlined, plain] }, String)
  expect(style.aspectRatio).toBe('750 / 420')
  expect(layers).toMatchObject([
    {
      box: { fontSize: '8px' },
      outline: { WebkitTextStroke: '0.5px #fff', textShadow: '351px 0px 0px red' },
      front: { textShadow: 'none' },
    },
    { box: { left: '50%' }, outline: false, front: { textShadow: '351px 0px 0px red' } },
  ])
})
