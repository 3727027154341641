import { ElMessage } from 'element-plus'
import { computed, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useAuthStore } from '../core/useAuthStore'
import { usePermissionStore } from '../core/usePermissionStore'
import { isSection, type SettingsSectionKey, visibleSections } from './sections'

/** The sections that the user may see, and the one that the address names: links lead there, a reload returns there. */
export function useSettingsSections() {
  const route = useRoute()
  const router = useRouter()
  const auth = useAuthStore()
  const permissions = usePermissionStore()

  const isFactory = computed(() => auth.workspaceType === 'FACTORY')
  const sections = computed(() => (auth.workspaceType ? visibleSections(auth.workspaceType, permissions) : []))
  const requested = computed(() => (typeof route.query.section === 'string' ? route.query.section : ''))
  const section = computed(() => sections.value.find(({ key }) => key === requested.value) ?? sections.value[0])

  const selectSection = (key: SettingsSectionKey) => router.replace({ query: { ...route.query, section: key } })

  /** The section last refused: one warning a request. */
  let refused = ''

  watch(
    [requested, () => section.value?.key],
    ([wanted, shown]) => {
      if (!shown || !permissions.loaded) return
      if (wanted === shown) {
        refused = ''
        return
      }
      if (isSection(wanted) && wanted !== refused) {
        refused = wanted
        ElMessage.warning('当前角色无权访问该设置，已切换到可用菜单')
      }
      void selectSection(shown)
    },
    { immediate: true },
  )

  return { isFactory, sections, section, selectSection }
}
