import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import {
  createMarketingActivity,
  getMarketingActivity,
  getMarketingActivityOptions,
  type MarketingActivityOptions,
  type MarketingTemplate,
  updateMarketingActivity,
} from '../../api/marketing'
import { carryOut } from '../../common/deeds/carryOut'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { activityActions, activityTypeLabels } from '../vocabulary'
import { type ActivityDraft, customDraft, draftOf, normalizeTemplate, updateOf } from './activityDraft'

const emptyActivityOptions: MarketingActivityOptions = {
  activity_types: activityTypeLabels,
  stores: [],
  service_categories: [],
  service_items: [],
  wash_methods: [],
  service_levels: [],
  member_levels: [],
  point_coupons: [],
}

interface EditorOptions {
  /** Called after a save: shows the activity in the list. */
  saved: () => unknown
  /** Reads the list again after a failed save. */
  unsure: () => unknown
}

/** Opens activities in the drawer, one at a time, and saves them. */
export function useActivityEditor({ saved, unsure }: EditorOptions) {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const opened = shallowRef<{ number: number; draft: ActivityDraft }>()
  let openings = 0
  const openingId = ref('')
  const { loading, latest } = useLatest()

  const options = shallowRef<MarketingActivityOptions>()
  /** Reads the options once for each screen. */
  async function ensureActivityOptions(): Promise<void> {
    options.value ??= { ...emptyActivityOptions, ...(await getMarketingActivityOptions()) }
  }

  /** Opens the editor. If several openings are under way, only the newest counts. */
  async function open(
    button: string,
    make: () => ActivityDraft | Promise<ActivityDraft>,
    failure: string,
  ): Promise<void> {
    openingId.value = button
    try {
      const draft = await latest(async () => {
        await ensureActivityOptions()
        return make()
      })
      if (draft) opened.value = { number: ++openings, draft }
    } catch (error) {
      ElMessage.error(errorText(error, failure))
    }
  }

  const mayAdd = computed(() => permissions.hasPermission('laundry_marketing_activity_add'))
  const openCustomCreate = async () => {
    if (mayAdd.value) await open('new', customDraft, '活动创建选项加载失败')
  }

  async function handleTemplateUse(template: MarketingTemplate): Promise<void> {
    if (!mayAdd.value) return
    if (!template.can_use) {
      const isPending = template.current_order?.order_status === 'PENDING'
      const text = isPending ? '该模板存在待支付订单，请到站点后台完成支付' : '付费模板请先到站点后台购买并完成授权'
      ElMessage.warning({ message: text, grouping: true })
      return
    }
    const make = () => normalizeTemplate(template, auth.currentStoreId)
    await open(`template-${template.id}`, make, '活动创建选项加载失败')
  }

  async function editActivity(id: number): Promise<void> {
    if (!permissions.hasAllPermissions(activityActions.edit.permissions)) return
    const read = async () => draftOf(await getMarketingActivity(id))
    await open(`activity-${id}`, read, '活动详情加载失败')
  }

  /** Saves the draft, and tells whether that succeeded. */
  async function saveActivity(draft: ActivityDraft): Promise<boolean> {
    const isDone = await carryOut({
      act: () =>
        draft.id
          ? updateMarketingActivity(draft.id, updateOf(draft))
          : createMarketingActivity({ template_id: draft.template?.id ?? 0, ...updateOf(draft) }),
      done: draft.id ? '活动已更新' : '活动草稿已创建',
      failure: '活动保存失败',
      name: `保存活动「${draft.activity.activity_name}」`,
      // Nobody is sold a draft, so a second one does no harm.
      advice: draft.id ? '' : '。活动草稿可能已创建，再次保存后如有两份，请取消其中一份',
    })
    void (isDone ? saved() : unsure())
    return isDone
  }

  return reactive({
    options,
    opened,
    /** The button whose activity or template is being opened. */
    openingId: computed(() => (loading.value ? openingId.value : '')),
    mayAdd,
    openCustomCreate,
    handleTemplateUse,
    editActivity,
    saveActivity,
    close: () => (opened.value = undefined),
  })
}
