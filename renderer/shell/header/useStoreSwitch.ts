import { ElMessage } from 'element-plus'
import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { confirmed } from '../../common/deeds/confirmThen'
import { storeLabel } from '../../common/values/storeLabel'
import { useLatest } from '../../common/useLatest'
import { leaveUnasked } from '../../common/deeds/useLeaveQuestion'
import { useAuthStore } from '../../core/useAuthStore'

/** The header's store switch. It leads to the home page, so that no screen goes on with the former store's records. */
export function useStoreSwitch() {
  const auth = useAuthStore()
  const router = useRouter()
  const switchableStores = computed(() => auth.accessibleStores.filter(({ status }) => status === 1))

  /** On a slow connection the clerk may have chosen another store before the answer comes. */
  const { loading: isSwitching, latest, drop } = useLatest()

  async function switchStore(storeId: number): Promise<void> {
    drop()
    if (storeId === auth.currentStoreId || auth.capabilityVersion !== 'CHAIN') return
    try {
      if (!(await latest(() => auth.refreshStores().then(() => true)))) return
    } catch {
      ElMessage.warning('暂时无法确认可访问门店，请检查网络后重试')
      return
    }
    if (storeId === auth.currentStoreId) return
    const store = switchableStores.value.find(({ id }) => id === storeId)
    if (!store) {
      ElMessage.warning('当前账号不能切换到该门店')
      return
    }
    if (!(await leaveForHome())) return
    auth.selectStore(storeId)
    ElMessage.success(`已切换到${storeLabel(store)}`)
  }

  /** Goes to the home page. False if the user wants to stay, or if the page can't be left. */
  async function leaveForHome(): Promise<boolean> {
    if (router.currentRoute.value.name === 'home') return true
    const loss = globalThis.lostByLeaving ?? ''
    const text = `${loss}切换门店将返回首页，当前页面未保存的内容不会保留。确定继续吗？`
    if (!(await confirmed({ title: '切换门店', text, yes: '确认切换', danger: loss !== '' }))) return false
    try {
      return !(await leaveUnasked(() => router.push({ name: 'home' })))
    } catch {
      ElMessage.error('切换门店失败，请稍后重试')
      return false
    }
  }

  return { switchableStores, isSwitching, switchStore }
}
