import { ElMessage, type FormInstance } from 'element-plus'
import { ref, type Ref } from 'vue'
import { bindPosMobile, sendPosMobileBindingCode } from '../../api/account'
import { errorText } from '../../common/errorText'
import { useMobileCode } from '../useMobileCode'

/** Binds a mobile number to the user's account. */
export function useMobileBinding(form: Ref<FormInstance | null>, onBound: (maskedMobile: string) => void) {
  const saving = ref(false)
  const mobileCode = useMobileCode({
    form,
    send: sendPosMobileBindingCode,
    tell: (type, message) => ElMessage({ type, message }),
  })
  const { entry, code } = mobileCode

  async function bindMobile(): Promise<void> {
    if (saving.value || !(await form.value?.validate().catch(() => false))) return
    if (!code.key.value) {
      ElMessage.warning('请先获取验证码')
      return
    }
    saving.value = true
    try {
      const { masked_mobile } = await bindPosMobile({ ...entry, mobile_key: code.key.value })
      onBound(masked_mobile)
      ElMessage.success('手机号绑定成功，以后可使用手机号验证码登录')
    } catch (error) {
      ElMessage.error(errorText(error, '手机号绑定失败'))
    } finally {
      saving.value = false
    }
  }

  function startOver(): void {
    Object.assign(entry, { mobile: '', mobile_code: '' })
    code.forget()
  }

  return { mobileCode, saving, bindMobile, startOver }
}
