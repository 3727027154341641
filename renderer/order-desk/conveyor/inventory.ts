import { storedSlotCode } from '../../../bridge/slot-codes'
import type { ConveyorInventoryResult, ConveyorInventoryScan } from '../../api/conveyors'

/** Reads a slot and a garment from each line. An error names the first line that is neither empty nor such a pair. */
export const inventoryScans = (text: string): ConveyorInventoryScan[] =>
  text
    .split('\n')
    // Some scanners type small letters, but all codes are in capitals.
    .map(line => line.trim().toUpperCase())
    .filter(Boolean)
    .map((line, at) => {
      const [slot, code, ...more] = line.split(/[,，\s]+/)
      if (!slot || !code || more.length) {
        throw new Error(`第 ${at + 1} 行格式错误，请按“挂位码,衣物二维码”填写`)
      }
      return { slot_code: storedSlotCode(slot), qr_code: code }
    })

export const inventoryDifferences = ({ missing, unexpected, mismatch }: ConveyorInventoryResult) => [
  ...missing.map(({ slot_code, expected_item_code }) => ({
    tag: '缺失',
    tone: 'attention',
    slot_code,
    text: `应有 ${expected_item_code}`,
  })),
  ...unexpected.map(({ slot_code, actual_item_code }) => ({
    tag: '多余',
    tone: 'quiet',
    slot_code,
    text: `实扫 ${actual_item_code}`,
  })),
  ...mismatch.map(({ slot_code, expected_item_code, actual_item_code }) => ({
    tag: '错位',
    tone: 'danger',
    slot_code,
    text: `应有 ${expected_item_code}，实扫 ${actual_item_code}`,
  })),
]
