import {
  createWarehouseCategory,
  createWarehouseItem,
  deleteWarehouseItem,
  getWarehouseBalances,
  getWarehouseCategories,
  setWarehouseWarning,
  updateWarehouseItem,
  type StockBalance,
  type StockItemInput,
} from '../api/stock'
import { findRow } from '../common/lists/allRows'
import { actOrFind, repeatableWrite } from '../common/deeds/actOrFind'
import { recordWriter } from '../common/deeds/recordWriter'
import { flatCategories } from './stockRules'

export const inputOf = (item: StockBalance): StockItemInput => ({
  category_id: item.category_id,
  item_code: item.item_code,
  barcode: item.barcode ?? '',
  name: item.name,
  spec: item.spec ?? '',
  unit: item.unit,
  image: item.image || '',
  default_warning_qty: item.default_warning_qty,
  reference_cost: item.reference_cost,
  status: Number(item.status) === 1 ? 1 : 0,
})

const findItem = (storeId: number, keyword: string, isMeant: (item: StockBalance) => boolean) =>
  findRow(
    ({ page }) => getWarehouseBalances(storeId, page, 120, { category_id: 0, keyword, stock_status: '' }),
    isMeant,
  )

/** The item as the back-end has it now. Codes are unique in the site. */
const findByCode = (storeId: number, code: string) => findItem(storeId, code, ({ item_code }) => item_code === code)

/** Makes the function that saves an item, for one dialog or deed. Null stands for a new item. */
export const itemWriter = (storeId: number, item: StockBalance | null) =>
  recordWriter<StockItemInput>(item?.id ?? 0, item ? inputOf(item) : {}, {
    lock: `stock item ${item?.id ?? 0}`,
    read: async typed => {
      const known = item && (await findByCode(storeId, item.item_code))
      // An edit without an answer may have changed the code already.
      const present = known ?? (await findByCode(storeId, typed.item_code))
      if (item && present?.id !== item.id) throw new Error('该商品已在别处修改或删除，请刷新后重试')
      return new Map(present && [[present.id, inputOf(present)]])
    },
    add: createWarehouseItem,
    edit: updateWarehouseItem,
    together: [['unit', 'reference_cost']],
  })

/** If no answer comes, the item is looked for by its id, since a colleague may have changed its code. */
export const removeItem = (storeId: number, { id }: StockBalance) =>
  actOrFind<unknown>(
    () => deleteWarehouseItem(id),
    async () => !(await findItem(storeId, '', item => item.id === id)) || undefined,
  )

export const saveWarningLevel = (storeId: number, { id, item_code }: StockBalance, level: string) =>
  actOrFind<unknown>(
    () => setWarehouseWarning(storeId, id, level),
    async () => Number((await findByCode(storeId, item_code))?.warning_qty) === Number(level) || undefined,
  )

/**
 * Makes the function with which one dialog adds a category. If no answer comes, the category is looked for by its name,
 * which is unique below its parent.
 */
export function categoryMaker() {
  const write = repeatableWrite()
  return (name: string, parentId: number) =>
    write(
      () => createWarehouseCategory(name, parentId),
      async () => {
        const tree = await getWarehouseCategories()
        const siblings = parentId ? flatCategories(tree).find(({ id }) => id === parentId)?.children : tree
        return siblings?.find(category => category.name === name)?.id
      },
    )
}
