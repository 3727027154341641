import { ElMessage } from 'element-plus'
import { computed, reactive, watch } from 'vue'
import { copyText } from '../../common/copyText'
import { qrImage } from '../../common/files/qrImage'
import { saveFile } from '../../common/files/saveFile'
import { useLoaded } from '../../common/useLoaded'
import { mobilePagesBaseUrl } from '../../core/settings'
import { useAuthStore } from '../../core/useAuthStore'

/** The mobile page on which the current store's customers order, as a link and as a QR code. */
export function useCustomerPortal() {
  const auth = useAuthStore()

  /** Empty where there is no store. */
  const url = computed(() => {
    const { workspaceType, siteId, currentStoreId } = auth
    if (workspaceType !== 'STORE' || siteId <= 0 || currentStoreId <= 0) return ''
    return `${mobilePagesBaseUrl()}/wap/${siteId}/addon/laundry/pages/customer/home?store_id=${currentStoreId}`
  })
  const qr = useLoaded(() => qrImage(url.value, { width: 220, margin: 1, dark: '#081426' }), '')
  watch(
    url,
    () => {
      qr.clear()
      if (url.value) void qr.refresh('用户端二维码生成失败')
    },
    { immediate: true },
  )

  async function copyLink(): Promise<void> {
    try {
      await copyText(url.value)
      ElMessage.success('用户端链接已复制')
    } catch {
      ElMessage.error('复制失败，请手动复制链接')
    }
  }

  const downloadQr = () => qr.data && saveFile(`laundry-user-portal-${auth.siteId}-${auth.currentStoreId}.png`, qr.data)

  return reactive({ url, qr, copyLink, downloadQr })
}
