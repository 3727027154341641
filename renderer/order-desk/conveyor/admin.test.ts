import { expect, test } from 'vitest'
import { categoryTree, deviceComplaint, deviceForm, selectedCategoryLeaves } from './devices/deviceForm'
import { inventoryDifferences, inventoryScans } from './inventory'

const tree = categoryTree([
  { id: 1, parent_id: 0, category_name: '上衣' },
  { id: 11, parent_id: 1, category_name: '衬衫' },
  { id: 2, parent_id: 9, category_name: '鞋靴' },
  { id: 12, parent_id: 1, category_name: 'T 恤' },
])

test('a category stands for all below it, and only the lowest ones are kept', () => {
  expect(tree.map(({ value, children }) => [value, children.length])).toEqual([
    [1, 2],
    [2, 0],
  ])
  expect([[1], [12, 2], [9], [1, 2]].map(ids => selectedCategoryLeaves(tree, ids))).toEqual([
    [11, 12],
    [12, 2],
    [],
    [11, 12, 2],
  ])
})

test.each([
  [{}, undefined],
  [{ conveyor_name: '' }, 'conveyor_name'],
  ...['-A1', '_A', 'A.1', '线1', 'A 1', ''].map(conveyor_code => [{ conveyor_code }, 'conveyor_code'] as const),
  [{ total_slots: null }, 'total_slots'],
  [{ total_slots: 10_001 }, 'total_slots'],
  [{ total_slots: 10_000 }, undefined],
  [{ category_ids: [] }, 'category_ids'],
] as [object, string?][])('%o is refused for its %s', (facts, field) => {
  const form = { ...deviceForm(21, tree), conveyor_name: '外套线', conveyor_code: 'CONV-01', category_ids: [11] }
  expect(deviceComplaint({ ...form, ...facts })?.field).toBe(field)
})

test('a stock-taking has one slot and one garment a line', () => {
  const scan = { slot_code: 'CS12-000088', qr_code: 'L1:S102:LI1' }
  expect(inventoryScans('CS12-088,L1:S102:LI1\r\n\n cs12-088 ，\t l1:s102:li1 \n')).toEqual([scan, scan])
  for (const wrong of ['CS12-088', 'CS12-088,L1,x', 'CS12-088,L1,', ',L1']) {
    expect(() => inventoryScans(`CS1-1 L1\n\n${wrong}`)).toThrow('第 2 行格式错误，请按“挂位码,衣物二维码”填写')
  }
  const differences = inventoryDifferences({
    ...{ expected_count: 2, scanned_count: 2, normal_count: 0, difference_count: 3 },
    mismatch: [{ slot_code: 'a', expected_item_code: 'X', actual_item_code: 'Y' }],
    unexpected: [{ slot_code: 'b', actual_item_code: 'Z' }],
    missing: [{ slot_code: 'c', expected_item_code: 'Y' }],
  })
  expect(differences.map(({ tag, text }) => tag + text)).toEqual(['缺失应有 Y', '多余实扫 Z', '错位应有 X，实扫 Y'])
})
