import { reactive, ref } from 'vue'
import { resetPosPassword, sendPosPasswordResetCode } from '../../api/account'
import { errorText } from '../../common/values/errorText'
import { forget, remindUntilRestart } from '../../common/reminders/remind'
import { isRefusal } from '../../core/client'
import { doubtPassword } from '../doubtPassword'
import { forgetLogin } from '../rememberedLogin'
import { useSmsCode } from '../useSmsCode'
import { showLoginMessage } from './showLoginMessage'

/** Step "account" has an SMS code sent, step "reset" sets the new password with it. */
export function usePasswordReset(onReset: () => void) {
  const step = ref<'account' | 'reset'>('account')
  const entry = reactive({ mobile: '', mobile_code: '', password: '', password_confirm: '' })
  const sent = useSmsCode(sendPosPasswordResetCode)

  async function sendCode(): Promise<void> {
    if (!entry.mobile) return showLoginMessage('warning', '请返回上一步重新填写手机号')
    try {
      if (!(await sent.request(entry.mobile))) return
      step.value = 'reset'
      showLoginMessage('success', '手机号验证通过，验证码已发送')
    } catch (error) {
      showLoginMessage('error', errorText(error, '请求失败，请稍后重试'))
    }
  }

  /** True if the new password is in effect. */
  async function resetPassword(): Promise<boolean> {
    const { mobile_code, password, password_confirm } = entry
    if (!sent.key) {
      showLoginMessage('warning', '请重新获取验证码')
      return false
    }
    try {
      await resetPosPassword({ reset_key: sent.key, mobile_code, password, password_confirm }).catch(doubtPassword)
    } catch (error) {
      const text = errorText(error, '密码重置失败')
      // A refusal doesn't end the doubt about an earlier try: the code may be refused because that one has used it.
      if (isRefusal(error)) showLoginMessage('error', text)
      else remindUntilRestart(text, { type: 'error', about: '重置密码' })
      return false
    }
    forget('重置密码')
    const forgotten = await forgetLogin().then(
      () => true,
      () => false,
    )
    onReset()
    if (forgotten) showLoginMessage('success', '密码重置成功，请使用新密码登录')
    else showLoginMessage('warning', '密码已重置，但本机旧密码未能自动清除，请勿直接使用旧密码登录')
    return true
  }

  return reactive({ step, entry, sent, sendCode, resetPassword })
}

export type PasswordReset = ReturnType<typeof usePasswordReset>
