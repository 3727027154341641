import { ElMessage } from 'element-plus'
import { computed, ref, watch } from 'vue'
import { errorText } from '../../common/values/errorText'
import { dateOnly } from '../../common/values/time'
import { useLatest } from '../../common/useLatest'
import { checkForPosUpdate, posUpdate } from '../../core/updates/posUpdate'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'

/** The program's version, the store or factory that uses it, and whether there is an update. */
export function useAbout(isFactory: boolean) {
  const auth = useAuthStore()
  const { hasPermission } = usePermissionStore()
  const { state } = posUpdate
  const warning = ref('')
  const { loading, latest } = useLatest()

  async function load(): Promise<void> {
    warning.value = ''
    if (!auth.isAuthenticated) return
    const outcome = await latest(() =>
      Promise.allSettled([
        hasPermission('laundry_store_access_list') ? auth.refreshStores() : Promise.resolve(),
        auth.refreshSite(),
      ]),
    )
    if (outcome?.[0].status === 'rejected' && !auth.currentStore) {
      warning.value = '授权门店信息加载失败，请检查网络后重新进入本页面'
    }
  }
  void load()
  watch(() => auth.siteId, load)

  const authorizedStoreName = computed(() => {
    if (isFactory) return auth.currentFactory?.factory_name ?? '无可访问工厂'
    if (loading.value && !auth.currentStore) return '加载中…'
    if (!auth.isAuthenticated) return '未登录'
    return auth.currentStore?.store_name ?? (auth.accessibleStores.length ? '请选择门店' : '无可访问门店')
  })

  async function checkForUpdates(): Promise<void> {
    try {
      const found = await checkForPosUpdate(true)
      ElMessage.success(found ? `发现新版本 v${state.release?.version}` : '当前已是最新版本')
    } catch (error) {
      ElMessage.error(errorText(error, '检查更新失败'))
    }
  }

  return {
    state,
    warning,
    authorizedStoreName,
    latestVersion: computed(() => `v${state.release?.version ?? state.context?.appVersion ?? '—'}`),
    publishedDate: computed(() => dateOnly(state.release?.published_at)),
    notes: computed(() => {
      if (state.release?.release_notes.length) return state.release.release_notes
      const title = state.phase === 'current' ? '当前已是最新版本' : '点击“检查更新”获取最新版本信息'
      return [{ title, detail: '' }]
    }),
    checkForUpdates,
  }
}

export type About = ReturnType<typeof useAbout>
