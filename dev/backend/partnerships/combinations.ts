import type { FactoryPriceItemInput } from '../../../renderer/api/pricePlans'
import { type Catalogue, rulesInEffect } from '../catalogue/catalogue'

/** A garment's variant and the way in which it is washed, which together have a price. Method or level 0 means any. */
export type Combination = Pick<
  FactoryPriceItemInput,
  'service_item_id' | 'variant_id' | 'wash_method_id' | 'service_level_id'
>

export const keyOf = ({ service_item_id, variant_id, wash_method_id, service_level_id }: Combination) =>
  [service_item_id, variant_id, wash_method_id, service_level_id].join(':')

/** All combinations that can be sent to a factory, as the site or one of its stores sells them. */
export function combinations({ services }: Catalogue, storeId = 0): (Combination & { price: string })[] {
  return services
    .filter(({ process_mode, status }) => process_mode !== 'LOCAL' && status === 1)
    .flatMap(service =>
      service.variants
        .filter(({ stores }) => !storeId || stores.includes(storeId))
        .flatMap(variant =>
          rulesInEffect(variant, storeId).map(({ wash_method_id, service_level_id, price }) => ({
            service_item_id: service.id,
            variant_id: variant.id,
            wash_method_id,
            service_level_id,
            price,
          })),
        ),
    )
}

export function namesOf(
  { services, categories, washMethods, serviceLevels }: Catalogue,
  { service_item_id, variant_id, wash_method_id, service_level_id }: Combination,
) {
  const service = services.find(({ id }) => id === service_item_id)
  const category = categories
    .flatMap(category => [category, ...category.children])
    .find(({ id }) => id === service?.category_id)
  return {
    category_name: category?.category_name ?? '',
    service_name: service?.service_name ?? '',
    service_code: service?.service_code ?? '',
    variant_name: service?.variants.find(({ id }) => id === variant_id)?.variant_name ?? '',
    wash_method_name: washMethods.find(({ id }) => id === wash_method_id)?.method_name ?? '不区分',
    service_level_name: serviceLevels.find(({ id }) => id === service_level_id)?.level_name ?? '不区分',
  }
}
