import { reactive } from 'vue'
import type { StockBalance, StockCategory, StockItemInput } from '../../api/stock'
import { carryOut } from '../../common/deeds/carryOut'
import { inputOf, itemWriter } from '../stockItems'
import { decimalValid } from '../stockRules'

export function useItemForm(
  item: StockBalance | null,
  categories: readonly StockCategory[],
  storeId: number,
  changed: () => void,
) {
  const opened: StockItemInput = item
    ? inputOf(item)
    : {
        category_id: categories[0]?.id ?? 0,
        item_code: '',
        barcode: '',
        name: '',
        spec: '',
        unit: '',
        image: '',
        default_warning_qty: '0',
        reference_cost: null,
        status: 1,
      }
  const form = reactive({ ...opened, reference_cost: opened.reference_cost ?? '' })

  function complaint() {
    const isFine = {
      name: form.name !== '',
      item_code: form.item_code !== '',
      category_id: form.category_id !== 0,
      unit: form.unit !== '',
      default_warning_qty: decimalValid(form.default_warning_qty, 3),
      reference_cost: form.reference_cost === '' || decimalValid(form.reference_cost, 2),
    }
    const field = Object.entries(isFine).find(([, fine]) => !fine)?.[0]
    return field ? { field, text: '请填写完整商品信息和有效的数量、金额' } : undefined
  }

  const write = itemWriter(storeId, item)
  function save(): Promise<boolean> {
    const typed: StockItemInput = { ...form, reference_cost: form.reference_cost || null }
    return carryOut({
      act: () => write(typed),
      done: '商品已保存',
      failure: '商品保存失败',
      name: `保存商品“${typed.name}”`,
      reload: changed,
    })
  }

  return { form, complaint, save }
}
