import { ElMessage } from 'element-plus'
import { computed, reactive } from 'vue'
import { getPromoterOverview, type PromoterRelation } from '../../api/marketing'
import { qrImage } from '../../common/files/qrImage'
import { useLoaded } from '../../common/useLoaded'
import { settings } from '../../core/settings'
import { useAuthStore } from '../../core/useAuthStore'
import { copyPromotion } from '../copyPromotion'
import type { PromotionStatus } from '../vocabulary'

export interface PromotionRecord {
  id: number
  store: string
  contact: string
  date: string
  status: PromotionStatus
  statusLabel: string
  reward: string
  rewardState: string
}

/** A business that the site has recruited. The back-end doesn't tell yet how far it has come, nor the reward for it. */
const toRecord = (relation: PromoterRelation): PromotionRecord => ({
  id: relation.id,
  store: relation.site_name || `Site ${relation.target_site_id}`,
  contact: `Site ${relation.target_site_id}`,
  date: new Date(relation.bind_time * 1000).toLocaleDateString('zh-CN'),
  status: 'registered',
  statusLabel: relation.status === 1 ? '已注册' : '已失效',
  reward: '-',
  rewardState: 'none',
})

export const noPromoter = '当前商户尚未开通推广身份'

/** The site as a promoter, who brings other businesses to the platform and earns money with that. */
export function usePromotion(filters: { promotion: string }) {
  const auth = useAuthStore()
  const overview = useLoaded(getPromoterOverview, '推广数据加载失败')
  const promoter = computed(() => overview.data?.promoter ?? null)
  /** The site's promotion code; empty if it has none. */
  const code = computed(() => promoter.value?.promoter_code ?? '')
  const link = computed(() =>
    code.value ? `${new URL(settings.adminApiUrl).origin}/?promoter_code=${encodeURIComponent(code.value)}` : '',
  )

  /** The link's QR code. Without a link the user is told, and it is empty. */
  async function qrOfLink(): Promise<string> {
    if (!link.value) {
      ElMessage.warning({ message: noPromoter, grouping: true })
      return ''
    }
    try {
      return await qrImage(link.value, { width: 260, margin: 2, dark: '#102b54' })
    } catch {
      ElMessage.error('二维码生成失败')
      return ''
    }
  }

  const copy = (text: string, label: string) =>
    text ? copyPromotion(text, label) : ElMessage.warning({ message: noPromoter, grouping: true })

  return reactive({
    overview,
    promoter,
    code,
    shownCode: computed(() => code.value || '尚未开通'),
    link,
    activeCount: computed(() => overview.data?.relations.filter(({ status }) => status === 1).length ?? 0),
    records: computed(() =>
      (overview.data?.relations ?? []).map(toRecord).filter(({ status, rewardState }) => {
        if (filters.promotion === 'all') return true
        return filters.promotion === 'unsettled' ? rewardState === 'unsettled' : status === filters.promotion
      }),
    ),
    qrOfLink,
    copyCode: () => copy(code.value, '推广码'),
    copyLink: () => copy(link.value, '推广链接'),
    load: (warning?: string) => (auth.isAuthenticated ? overview.reload(warning) : undefined),
  })
}

export type Promotion = ReturnType<typeof usePromotion>
