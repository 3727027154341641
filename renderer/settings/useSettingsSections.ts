import { ElMessage } from 'element-plus'
import { computed, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useAuthStore } from '../core/useAuthStore'
import { usePermissionStore } from '../core/usePermissionStore'
import { canManageStores, chooseSection, visibleSections } from './sectionChoice'
import type { SettingsSectionKey, SystemTab } from './sections'
import { useChainOwner } from './useChainOwner'

/** The sections that the user may see, and the one that the address names: links lead there, a reload returns there. */
export function useSettingsSections() {
  const route = useRoute()
  const router = useRouter()
  const auth = useAuthStore()
  const permissions = usePermissionStore()

  const isFactory = computed(() => auth.workspaceType === 'FACTORY')
  const sectionsFor = (ownsChain: boolean) =>
    auth.workspaceType ? visibleSections({ workspace: auth.workspaceType, held: permissions, ownsChain }) : []

  const owner = useChainOwner(() => canManageStores(sectionsFor(true)))
  const sections = computed(() => sectionsFor(owner.isOwner))
  const choice = computed(() => chooseSection(route.query, sections.value))
  /** Whether the choice may still change, since it isn't known yet if the user is the owner. */
  const awaitsOwner = computed(
    () => owner.confirming && (choice.value.section?.key === 'store' || choice.value.rewritten !== undefined),
  )

  /** The section that was refused last, so that the user is warned only once. */
  let lastRefused = ''

  watch(
    [choice, () => owner.confirming, () => permissions.loaded],
    () => {
      if (owner.confirming || !permissions.loaded) return
      const { refused, rewritten } = choice.value
      if (refused && refused !== lastRefused) ElMessage.warning('当前角色无权访问该设置，已切换到可用菜单')
      lastRefused = refused
      if (rewritten) void router.replace({ query: rewritten })
    },
    { immediate: true },
  )

  const selectSection = (section: SettingsSectionKey) =>
    router.replace({ query: { ...route.query, section, tab: section === 'system' ? route.query.tab : undefined } })
  const selectSystemTab = (tab: SystemTab) =>
    router.replace({ query: { ...route.query, section: 'system', tab: tab === 'base' ? undefined : tab } })

  return {
    isFactory,
    sections,
    choice,
    awaitsOwner,
    ownerError: computed(() => owner.failure),
    selectSection,
    selectSystemTab,
  }
}
