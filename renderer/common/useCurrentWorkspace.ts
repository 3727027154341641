import { computed } from 'vue'
import { useAuthStore } from '../core/useAuthStore'

/** The store or factory that the user works in, as the frame names it. */
export function useCurrentWorkspace() {
  const auth = useAuthStore()
  const isFactory = computed(() => auth.workspaceType === 'FACTORY')
  const name = computed(() =>
    isFactory.value ? auth.currentFactory?.factory_name || '未选择工厂' : auth.currentStore?.store_name || '未选择门店',
  )
  return { isFactory, name }
}
