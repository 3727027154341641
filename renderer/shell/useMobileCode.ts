import type { FormInstance } from 'element-plus'
import { reactive, watch, type Ref } from 'vue'
import type { SentCode } from '../api/account'
import { errorText } from '../common/errorText'
import { useSmsCode } from './useSmsCode'

interface Options {
  form: Ref<FormInstance | null>
  send: (mobile: string) => Promise<SentCode>
  tell: (type: 'success' | 'error', message: string) => void
}

/** A mobile number with the SMS code that proves it: another number asks for another code. */
export function useMobileCode({ form, send, tell }: Options) {
  const entry = reactive({ mobile: '', mobile_code: '' })
  const code = useSmsCode(send)

  watch(
    () => entry.mobile,
    () => {
      code.forget()
      entry.mobile_code = ''
    },
  )

  /** True when a code was sent. */
  async function sendCode(): Promise<boolean> {
    if (!(await form.value?.validateField('mobile').catch(() => false))) return false
    try {
      const isSent = await code.request(entry.mobile)
      if (isSent) tell('success', '验证码已发送，请注意查收')
      return isSent
    } catch (error) {
      tell('error', errorText(error, '验证码发送失败'))
      return false
    }
  }

  return { entry, code, sendCode }
}
