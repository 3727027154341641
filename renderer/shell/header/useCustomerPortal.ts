import { ElMessage } from 'element-plus'
import { computed, ref, watch } from 'vue'
import { copyText } from '../../common/copyText'
import { qrImage } from '../../common/qrImage'
import { saveFile } from '../../common/saveFile'
import { useLatest } from '../../common/useLatest'
import { mobilePagesBaseUrl } from '../../core/settings'
import { useAuthStore } from '../../core/useAuthStore'

/** The mobile page on which the current store's customers order, as a link and as a QR code. */
export function useCustomerPortal() {
  const auth = useAuthStore()
  const userPortalQr = ref('')
  const { latest, drop } = useLatest()

  const userPortalUrl = computed(() => {
    const { workspaceType, siteId, currentStoreId } = auth
    if (workspaceType !== 'STORE' || siteId <= 0 || currentStoreId <= 0) return ''
    return `${mobilePagesBaseUrl()}/wap/${siteId}/addon/laundry/pages/customer/home?store_id=${currentStoreId}`
  })

  watch(
    userPortalUrl,
    async address => {
      userPortalQr.value = ''
      drop()
      if (!address) return
      try {
        userPortalQr.value =
          (await latest(() => qrImage(address, { width: 220, margin: 1, dark: '#081426' }))) ?? userPortalQr.value
      } catch {
        ElMessage.error('用户端二维码生成失败')
      }
    },
    { immediate: true },
  )

  async function copyUserPortalLink(): Promise<void> {
    try {
      await copyText(userPortalUrl.value)
      ElMessage.success('用户端链接已复制')
    } catch {
      ElMessage.error('复制失败，请手动复制链接')
    }
  }

  const downloadUserPortalQr = () =>
    saveFile(`laundry-user-portal-${auth.siteId}-${auth.currentStoreId}.png`, userPortalQr.value)

  return { userPortalUrl, userPortalQr, copyUserPortalLink, downloadUserPortalQr }
}
