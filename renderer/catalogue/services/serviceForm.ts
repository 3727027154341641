import type { ServiceItem, ServiceItemWrite } from '../../api/catalogue'

export interface ServiceForm extends Omit<ServiceItemWrite, 'category_id'> {
  /** Undefined until a category is chosen. */
  category_id: number | undefined
}

export const initialForm = (): ServiceForm => ({
  category_id: undefined,
  service_name: '',
  short_name: '',
  unit_type: 'piece',
  process_mode: 'LOCAL',
  default_process_mode: 'LOCAL',
  default_duration: 3,
  duration_unit: 'DAY',
  image: '',
  description: '',
  sort: 0,
  status: 1,
})

const optionalNumber = (value: unknown) =>
  value === null || value === undefined || value === '' ? null : Number(value)

/** The back-end may send numbers as text. */
export const formOf = (item: ServiceItem): ServiceForm => ({
  category_id: Number(item.category_id),
  service_name: item.service_name,
  short_name: item.short_name || '',
  unit_type: item.unit_type,
  process_mode: item.process_mode,
  default_process_mode: item.default_process_mode,
  default_duration: optionalNumber(item.default_duration),
  duration_unit: item.duration_unit,
  image: item.image || '',
  description: item.description || '',
  sort: Number(item.sort ?? 0),
  status: Number(item.status),
})

export const bodyOf = (form: ServiceForm): ServiceItemWrite => ({
  ...form,
  category_id: form.category_id ?? 0,
  service_name: form.service_name.trim(),
  short_name: form.short_name.trim(),
  default_duration: form.default_duration ?? null,
  description: form.description.trim(),
  sort: form.sort ?? 0,
})
