import { expect, test } from 'vitest'
import { csvText } from './saveCsv'

test('cells that look like formulas reach a spreadsheet as texts', () => {
  const rows = [
    ['门店', '金额', '备注'],
    ['晨露 "老店"', '-12.50', ' =1+1'],
    ['第二行\n接着', 0, null],
  ]
  expect(csvText(rows)).toBe(
    '\ufeff"门店","金额","备注"\r\n"晨露 ""老店""","\'-12.50","\' =1+1"\r\n"第二行\n接着","0",""',
  )
})
