import { ref, watchEffect } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { canAccessPosRoute } from '../../core/permissions'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { confirmed } from './confirmThen'
import { shareRun } from './shareRun'

let isAgreed = false

/** Goes elsewhere without the screen's question: the user has agreed to lose what is there. */
export async function leaveUnasked<T>(go: () => Promise<T>): Promise<T> {
  isAgreed = true
  try {
    return await go()
  } finally {
    isAgreed = false
  }
}

interface LossOptions {
  /** Signing out and changing the store don't speak of it. */
  onlyByClosing?: boolean
}

const losses = new Set<LossOptions & { text: string }>()

function publishLosses(): void {
  const all = [...losses]
  const textOf = (some: typeof all) => some.map(({ text }) => text).join('')
  globalThis.lostByClosing = textOf(all)
  globalThis.lostByLeaving = textOf(all.filter(({ onlyByClosing }) => !onlyByClosing))
}

/**
 * Names what would be lost to whoever closes the window, signs out or changes the store, whichever screen is shown. It
 * returns a function that takes the text back.
 */
export function nameLoss(text: string, options?: LossOptions): () => void {
  const loss = { text, ...options }
  losses.add(loss)
  publishLosses()
  return () => {
    losses.delete(loss)
    publishLosses()
  }
}

/** The same, for as long as the screen is shown or the store lives. */
export function useNamedLoss(loss: () => string, options?: LossOptions): void {
  watchEffect(onCleanup => onCleanup(nameLoss(loss(), options)))
}

/** For a form's `loss`: whether anything was changed since the form was made, or since `beginAnew`. */
export function formChanges(typed: () => unknown) {
  const content = () => JSON.stringify(typed())
  const before = ref(content())
  return { isChanged: () => content() !== before.value, beginAnew: () => void (before.value = content()) }
}

/** While `loss` names something, asks before the screen is left, signing out and closing the window included. */
export function useLeaveQuestion(loss: () => string): void {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const ask = shareRun(confirmed)

  useNamedLoss(loss)

  onBeforeRouteLeave((_, { meta }) => {
    const mayStay = auth.isAuthenticated && (permissions.loadError !== '' || canAccessPosRoute(meta, permissions))
    const lost = !isAgreed && mayStay && loss()
    if (!lost) return true
    const text = `${lost}确定离开吗？`
    return ask({ title: '离开当前页面', text, yes: '离开', no: '留下', danger: true, aboutLeaving: true })
  })
}
