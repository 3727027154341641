import { expect, test } from 'vitest'
import { resolvePrinterStatuses } from './printerStatus'

test('a printer is known by its name, whatever its capitals and blanks', () => {
  const config = {
    receipt: { deviceName: ' XP-58 ' },
    washLabel: { deviceName: 'Zebra' },
    garmentTag: { deviceName: ' ' },
  }
  expect(resolvePrinterStatuses(config, [{ name: 'xp-58' }])).toMatchObject([
    { role: 'washLabel', deviceName: 'Zebra', state: 'missing' },
    { role: 'receipt', deviceName: 'XP-58', state: 'detected' },
    { role: 'garmentTag', deviceName: '', state: 'unconfigured' },
  ])
})
