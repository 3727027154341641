import type { FormInstance } from 'element-plus'
import { reactive, ref, type Ref } from 'vue'
import { resetPosPassword, sendPosPasswordResetCode } from '../../api/account'
import { errorText } from '../../common/errorText'
import { forgetLogin } from '../rememberedLogin'
import { useSmsCode } from '../useSmsCode'
import { showLoginMessage } from './showLoginMessage'

/** Step "account" proves the mobile number by an SMS code, step "reset" sets the new password with it. */
export function usePasswordReset(form: Ref<FormInstance | null>, onReset: () => void) {
  const step = ref<'account' | 'reset'>('account')
  const entry = reactive({ mobile: '', mobile_code: '', password: '', password_confirm: '' })
  const submitting = ref(false)
  const code = useSmsCode(sendPosPasswordResetCode)

  const isValid = async () => (await form.value?.validate().catch(() => false)) ?? false

  async function sendCode(): Promise<void> {
    if (step.value === 'account' && !(await isValid())) return
    if (!entry.mobile) return showLoginMessage('warning', '请返回上一步重新填写手机号')
    try {
      if (!(await code.request(entry.mobile))) return
      step.value = 'reset'
      showLoginMessage('success', '手机号验证通过，验证码已发送')
    } catch (error) {
      showLoginMessage('error', errorText(error, '请求失败，请稍后重试'))
    }
  }

  async function resetPassword(): Promise<void> {
    if (submitting.value || !(await isValid())) return
    if (!code.key.value) return showLoginMessage('warning', '请重新获取验证码')
    submitting.value = true
    try {
      const { mobile_code, password, password_confirm } = entry
      await resetPosPassword({ reset_key: code.key.value, mobile_code, password, password_confirm })
      const forgotten = await forgetLogin().then(
        () => true,
        () => false,
      )
      onReset()
      if (forgotten) showLoginMessage('success', '密码重置成功，请使用新密码登录')
      else showLoginMessage('warning', '密码已重置，但本机旧密码未能自动清除，请勿直接使用旧密码登录')
    } catch (error) {
      showLoginMessage('error', errorText(error, '密码重置失败'))
    } finally {
      submitting.value = false
    }
  }

  function startOver(): void {
    step.value = 'account'
    Object.assign(entry, { mobile_code: '', password: '', password_confirm: '' })
    code.forget()
  }

  return { step, entry, submitting, code, sendCode, resetPassword, startOver }
}
