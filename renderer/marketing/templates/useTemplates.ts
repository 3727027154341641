import { computed, reactive } from 'vue'
import { getMarketingTemplateCatalog, type MarketingTemplate } from '../../api/marketing'
import { matches } from '../../common/lists/matches'
import { useLoaded } from '../../common/useLoaded'
import { resolveImageUrl } from '../../core/resolveImageUrl'
import { useAuthStore } from '../../core/useAuthStore'
import openingImage from '../opening.svg?inline'

export interface TemplateCard {
  id: number
  title: string
  description: string
  category: string
  /** 0: the template is free. */
  price: number
  image: string
  raw: MarketingTemplate
}

const templateToCard = (template: MarketingTemplate): TemplateCard => ({
  id: template.id,
  title: template.template_name,
  description: template.description || '暂无模板说明',
  category: template.activity_type,
  price: Number(template.sale_price) || 0,
  image: resolveImageUrl(template.cover_image, openingImage),
  raw: template,
})

export function templateUseLabel({ can_use, can_buy, current_order }: MarketingTemplate): string {
  if (can_use) return '立即使用'
  if (current_order?.order_status === 'PENDING') return '去支付'
  return can_buy ? '购买模板' : '当前不可用'
}

/** The platform's templates, all in one answer. */
export function useTemplates(filters: { keyword: string; category: string }) {
  const auth = useAuthStore()
  const list = useLoaded(getMarketingTemplateCatalog, '营销模板加载失败')
  const cards = computed(() => (list.data ?? []).map(templateToCard))
  return reactive({
    list,
    filtered: computed(() =>
      cards.value.filter(
        ({ category, title, description }) =>
          (filters.category === 'all' || filters.category === category) &&
          matches(filters.keyword, title + description),
      ),
    ),
    load: () => (auth.isAuthenticated && !list.loading ? list.reload() : undefined),
  })
}
