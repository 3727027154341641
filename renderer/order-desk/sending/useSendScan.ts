import { ElMessage } from 'element-plus'
import { ref } from 'vue'
import { getFactoryWaitSendItems } from '../../api/factorySend'
import { resolveGarmentQr } from '../../api/garments'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { garmentCode } from '../../common/input/garmentCode'
import { errorText } from '../../common/values/errorText'
import { forget, remind } from '../../common/reminders/remind'
import { tellNewest } from '../../common/reminders/tellNewest'
import { useAuthStore } from '../../core/useAuthStore'
import type { FactorySending } from './useFactorySending'

/** Garments join the selection as they go into the bag, one scan after the other, however late the answers are. */
export function useSendScan(sending: FactorySending) {
  const auth = useAuthStore()
  const code = ref('')
  /** The scans that weren't added to the bag, the newest first. */
  const refused = ref<{ text: string; reason: string }[]>([])
  const isLeft = useIsLeft()

  async function join(text: string, storeId: number, token: string): Promise<string> {
    const garment = await resolveGarmentQr(text)
    const { item_id, item_code, store_id, process_mode, factory_status } = garment
    if (store_id !== storeId || process_mode !== 'FACTORY' || factory_status !== 'WAIT_FACTORY') {
      throw new Error('该衣物不属于当前门店的待送厂衣物')
    }
    const page = await getFactoryWaitSendItems({ page: 1, limit: 20, store_id: storeId, keyword: item_code })
    // Another store or another login has a bag of its own, where the garment doesn't belong.
    if (auth.token !== token || auth.currentStoreId !== storeId) throw new Error('当前门店已切换，请重新扫码')
    const row = page.data.find(({ id }) => id === item_id)
    if (!row) throw new Error('衣物已加入送厂单或状态已变化，请刷新')
    sending.waiting.add(row)
    return item_code
  }

  async function take(text: string, storeId: number, token: string): Promise<void> {
    const number = garmentCode(text)
    const name = `衣物 ${number} 未加入本次送厂`
    forget(name)
    refused.value = refused.value.filter(one => one.text !== text)
    try {
      const itemCode = await join(text, storeId, token)
      // The field may hold the beginning of the next code already.
      if (code.value.trim() === text) code.value = ''
      tellNewest(`已加入 ${itemCode}`)
    } catch (error) {
      const reason = errorText(error, '扫码加入失败')
      refused.value = [{ text, reason }, ...refused.value]
      // The garment may lie in the bag, and the dialog that lists the refused ones is closed.
      if (isLeft()) remind(`${name}：${reason}`, { about: name, number })
      else ElMessage.warning(reason)
    }
  }

  let last = Promise.resolve()
  const scan = (text: string) => {
    const { currentStoreId, token } = auth
    sending.awaited++
    last = last.then(() => take(text, currentStoreId, token)).finally(() => sending.awaited--)
  }
  return { code, refused, scan }
}
