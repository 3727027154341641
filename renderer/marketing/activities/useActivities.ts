import { computed, reactive } from 'vue'
import {
  cancelMarketingActivity,
  endMarketingActivity,
  getMarketingActivities,
  type LifecycleAction,
  type MarketingActivityOptions,
  pauseMarketingActivity,
  publishMarketingActivity,
  resumeMarketingActivity,
} from '../../api/marketing'
import { confirmThen } from '../../common/deeds/confirmThen'
import { matches } from '../../common/lists/matches'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { activityActions } from '../vocabulary'
import { type ActivityCard, activityToCard } from './activityCard'

const limit = 120

const lifecycleActions: Record<LifecycleAction, (id: number) => Promise<void>> = {
  publish: publishMarketingActivity,
  pause: pauseMarketingActivity,
  resume: resumeMarketingActivity,
  end: endMarketingActivity,
  cancel: cancelMarketingActivity,
}

/** Reads all pages of the list: the first tells how many there are, the others are requested together. */
async function readActivities() {
  const { data, total } = await getMarketingActivities({ page: 1, limit })
  const further = Array.from({ length: Math.ceil(total / limit) - 1 }, (_, at) =>
    getMarketingActivities({ page: at + 2, limit }),
  )
  return [...data, ...(await Promise.all(further)).flatMap(page => page.data)]
}

/** The site's own activities, in the back-end's order. */
export function useActivities(
  filters: { keyword: string; status: string },
  typeNames: () => MarketingActivityOptions['activity_types'] | undefined,
) {
  const auth = useAuthStore()
  const list = useLoaded(readActivities, '营销活动加载失败')

  /** Reads the list after a write. */
  const reload = () => list.reload('活动列表未能更新，显示的可能是旧状态，请勿重复操作')

  const cards = computed(() => (list.data ?? []).map(activity => activityToCard(activity, typeNames())))
  const filtered = computed(() =>
    cards.value.filter(
      ({ status, name, description }) =>
        (filters.status === 'all' || filters.status === status) && matches(filters.keyword, name + description),
    ),
  )

  const act = ({ id, name }: ActivityCard, action: LifecycleAction) => {
    const { label } = activityActions[action]
    const isFinal = action === 'cancel' || action === 'end'
    return confirmThen({
      title: `${label}确认`,
      text: `确认${label}活动「${name}」？`,
      yes: `${label}活动`,
      no: action === 'cancel' ? '返回' : undefined,
      danger: isFinal,
      // A refusal, too, means that the list on the screen is outdated.
      act: () => lifecycleActions[action](id).finally(() => void reload()),
      done: `活动已${label}`,
      failure: `活动${label}失败`,
      name: `${label}活动「${name}」`,
    })
  }

  return reactive({
    list,
    filtered,
    act,
    reload,
    /** Reads the list, unless that is under way already. */
    load: () => (auth.isAuthenticated && !list.loading ? list.reload() : undefined),
  })
}
