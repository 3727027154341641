import { ref, watchEffect } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { canAccessPosRoute } from '../../core/permissions'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { confirmed } from './confirmThen'
import { shareRun } from './shareRun'

let isAgreed = false

/** Goes to another screen without the question of `useLeaveQuestion`: the user has agreed to lose their work. */
export async function leaveUnasked<T>(go: () => Promise<T>): Promise<T> {
  isAgreed = true
  try {
    return await go()
  } finally {
    isAgreed = false
  }
}

const losses = new Set<{ text: string }>()
const publishLosses = () => (globalThis.lostByLeaving = [...losses].map(({ text }) => text).join(''))

/**
 * Names something that would be lost. The user is told before they close the window, sign out or change the store,
 * whichever screen is shown. Returns a function that withdraws the text.
 */
export function nameLoss(text: string): () => void {
  const loss = { text }
  losses.add(loss)
  publishLosses()
  return () => {
    losses.delete(loss)
    publishLosses()
  }
}

/** Like `nameLoss`, for as long as the screen is shown or the store lives. The text follows what it is made of. */
export function useNamedLoss(loss: () => string): void {
  watchEffect(onCleanup => onCleanup(nameLoss(loss())))
}

/** For the `loss` of a `useLeaveQuestion`: tells whether a form was changed since it was made, or since `beginAnew`. */
export function formChanges(typed: () => unknown) {
  const content = () => JSON.stringify(typed())
  const before = ref(content())
  return { isChanged: () => content() !== before.value, beginAnew: () => void (before.value = content()) }
}

/** Asks before the screen is left, also by signing out or closing the window, while `loss` returns a text. */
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
