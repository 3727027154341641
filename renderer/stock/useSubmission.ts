import { shallowReactive } from 'vue'
import { byTheBooks } from '../common/deeds/actOrFind'
import { isRefusal } from '../core/client'
import { useAuthStore } from '../core/useAuthStore'

interface Steps<Request, Created> {
  create: (request: Request) => Promise<Created>
  /** Makes the created record take effect. */
  finish: (created: Created) => Promise<unknown>
  /** Whether it has taken effect, as the books say. */
  isFinished: (created: Created, request: Request) => Promise<boolean>
}

/**
 * Stock moves in two steps: a record is created, and then it takes effect. A request that was sent stays as it was,
 * with its key, until it is done or the back-end has refused it. So pressing again repeats exactly what failed, and
 * nothing moves twice.
 */
export function useSubmission<Request, Created>({ create, finish, isFinished }: Steps<Request, Created>) {
  const auth = useAuthStore()
  const state = shallowReactive({
    request: null as Request | null,
    created: null as Created | null,
    busy: false,
  })

  /**
   * Carries out both steps. It goes on when the screen is left or shows another store, since goods that left with the
   * van mustn't stay a draft. But it never goes on in the name of another login.
   */
  async function submit(build: () => Request): Promise<void> {
    const { token } = auth
    const request = (state.request ??= build())
    state.busy = true
    try {
      const created = (state.created ??= await create(request))
      if (auth.token !== token) throw new Error('登录已变更，本次未完成')
      await byTheBooks(
        () => finish(created),
        async () => (await isFinished(created, request)) || undefined,
      )
      release()
    } catch (error) {
      // Nothing was created, so the fields can be corrected. The next request gets a key of its own.
      if (!state.created && isRefusal(error)) release()
      throw error
    } finally {
      state.busy = false
    }
  }

  function release(): void {
    state.request = null
    state.created = null
  }

  return { state, submit }
}
