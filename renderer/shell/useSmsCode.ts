import { useCountdown } from '@vueuse/core'
import { computed, reactive, ref } from 'vue'
import type { SentCode } from '../api/account'
import { useLatest } from '../common/useLatest'

/** An SMS code that was asked for: the key that goes back with it, and the wait before another one may be sent. */
export function useSmsCode(send: (mobile: string) => Promise<SentCode>) {
  const key = ref('')
  const { loading: sending, latest, drop } = useLatest()
  const { remaining, start, stop } = useCountdown(0)

  /** True when a code was sent; nothing happens while one is on its way or the wait still runs. */
  async function request(mobile: string): Promise<boolean> {
    if (sending.value || remaining.value > 0) return false
    const sent = await latest(() => send(mobile))
    if (!sent) return false
    key.value = sent.key
    start(Math.max(1, Number(sent.retry_after) || 60))
    return true
  }

  /** For another number, which needs another code. */
  function forget(): void {
    drop()
    key.value = ''
    stop()
  }

  const waitLabel = computed(() => (remaining.value > 0 ? `${remaining.value} 秒后重试` : ''))
  return reactive({ key, sending, waiting: computed(() => remaining.value > 0), waitLabel, request, forget })
}

export type SmsCode = ReturnType<typeof useSmsCode>
