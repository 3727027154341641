import type { GarmentAttribute } from '../../api/catalogue'
import type { LaundryOrderItem } from '../../api/orders'

/** Older records name their attributes in other fields. */
type RecordedAttribute = Partial<Pick<GarmentAttribute, 'attr_name'>> & { name?: string; label?: string }

const names = (attributes: readonly RecordedAttribute[] | null | undefined) =>
  (attributes ?? [])
    .map(({ attr_name, name, label }) => attr_name || name || label)
    .filter(Boolean)
    .join('、')

/** What was noted about the garment when it was taken in. */
export function itemAttributeRows({ color, material, defect_snapshot, care_snapshot }: LaundryOrderItem) {
  return [
    { label: '颜色', text: color },
    { label: '材质', text: material },
    { label: '瑕疵', text: names(defect_snapshot?.defect) },
    { label: '污渍类型', text: names(defect_snapshot?.stain) },
    { label: '洗护要求', text: names(care_snapshot?.care) },
    { label: '附件', text: names(care_snapshot?.annex) },
  ].filter(({ text }) => text?.trim())
}
