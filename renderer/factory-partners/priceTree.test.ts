import { expect, test } from 'vitest'
import { priceTree } from './priceTree'

test('categories, services and prices keep the order of their first price', () => {
  const prices = ['大衣 羊毛大衣 24', '衬衫 长袖衬衫 6', '大衣 羊绒大衣 41', '大衣 羊毛大衣 34'].map(text => {
    const [category = '', service = '', price] = text.split(' ')
    return { category, service, price }
  })
  const rows = priceTree(prices, ({ category, service }) => ({
    category,
    categoryName: category,
    service,
    serviceName: service,
    code: '',
  }))
  const shown = rows.map(row => {
    if (row.type === 'price') return `    ${row.price.price}`
    return row.type === 'service' ? `  ${row.label} ${row.prices}` : `${row.label} ${row.services} ${row.prices}`
  })
  expect(shown).toEqual([
    '大衣 2 3',
    '  羊毛大衣 2',
    '    24',
    '    34',
    '  羊绒大衣 1',
    '    41',
    '衬衫 1 1',
    '  长袖衬衫 1',
    '    6',
  ])
})
