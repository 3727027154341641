import { defineStore } from 'pinia'
import { ref } from 'vue'
import { get } from './client'

export interface NetworkStatus {
  status: 'checking' | 'online' | 'offline'
  /** The end of the last finished check, in milliseconds; kept while the next one runs. */
  checkedAt?: number
  /** Milliseconds; only while online. */
  latency?: number
}

const CHECK_INTERVAL = 15_000

async function checkApiHealth(signal: AbortSignal): Promise<void> {
  // The time keeps caches from answering.
  const health = await get<{ status?: string } | null>('laundry/health', { _: Date.now() }, { timeout: 3000, signal })
  if (health?.status !== 'ok') throw new Error('业务 API 健康检查响应无效')
}

/** Whether this computer reaches the back-end. */
export const useTerminalStatusStore = defineStore('terminal-status', () => {
  const network = ref<NetworkStatus>({ status: 'checking' })
  /** What the last finished check has found; kept while the next one runs. */
  const isConnected = ref(true)
  /** Never changes: no business data is kept here, so none can wait. Photos do, in a store of their own. */
  const sync = ref({ status: 'synced', pending: 0, failed: 0 })

  let check: { cancel: AbortController; outcome: Promise<void> } | null = null
  let timer: ReturnType<typeof setInterval> | undefined

  /** Never fails; a check that runs already is shared. */
  function checkNetwork(): Promise<void> {
    check ??= startCheck()
    return check.outcome
  }

  function startCheck() {
    const cancel = new AbortController()
    const startedAt = Date.now()
    const checkedAt = network.value.checkedAt
    network.value = { status: 'checking', checkedAt }

    const finish = (result: NetworkStatus) => {
      if (cancel.signal.aborted) return
      network.value = result
      isConnected.value = result.status === 'online'
      check = null
    }
    const outcome = checkApiHealth(cancel.signal).then(
      () => finish({ status: 'online', checkedAt: Date.now(), latency: Date.now() - startedAt }),
      () => finish({ status: 'offline', checkedAt: Date.now() }),
    )
    return { cancel, outcome }
  }

  function startMonitoring(): void {
    if (timer !== undefined) return
    timer = setInterval(checkNetwork, CHECK_INTERVAL)
    window.addEventListener('online', checkNetwork)
    window.addEventListener('offline', checkNetwork)
    void checkNetwork()
  }

  function stopMonitoring(): void {
    if (timer === undefined) return
    clearInterval(timer)
    timer = undefined
    window.removeEventListener('online', checkNetwork)
    window.removeEventListener('offline', checkNetwork)
    check?.cancel.abort()
    check = null
  }

  return { network, isConnected, sync, checkNetwork, startMonitoring, stopMonitoring }
})
