import { reactive, watch } from 'vue'
import type { SentCode } from '../api/account'
import { errorText } from '../common/values/errorText'
import { useSmsCode } from './useSmsCode'

interface Options {
  send: (mobile: string) => Promise<SentCode>
  tell: (type: 'success' | 'error' | 'warning', message: string) => void
}

/** A mobile number with the SMS code that proves it. Another number needs another code. */
export function useMobileCode({ send, tell }: Options) {
  const entry = reactive({ mobile: '', mobile_code: '' })
  const sent = useSmsCode(send)

  watch(
    () => entry.mobile,
    () => {
      sent.forget()
      entry.mobile_code = ''
    },
  )

  async function sendCode(): Promise<void> {
    try {
      if (await sent.request(entry.mobile)) tell('success', '验证码已发送，请注意查收')
    } catch (error) {
      tell('error', errorText(error, '验证码发送失败'))
    }
  }

  /** What the back-end takes as proof. Undefined if no code was sent, which the user is told. */
  function proof() {
    if (sent.key) return { ...entry, mobile_key: sent.key }
    tell('warning', '请先获取验证码')
  }

  return reactive({ entry, sent, sendCode, proof })
}

export type MobileCode = ReturnType<typeof useMobileCode>
