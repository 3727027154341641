import { shallowReactive } from 'vue'
import { errorText } from '../common/errorText'
import { isRefusal } from '../core/client'
import { useAuthStore } from '../core/useAuthStore'

interface Steps<Request, Created> {
  create: (request: Request) => Promise<Created>
  /** Lets the created record take effect. */
  finish: (created: Created) => Promise<unknown>
  /** What the books say of that. */
  isFinished: (created: Created, request: Request) => Promise<boolean>
}

/**
 * Stock moves in two steps: a record is created, then it takes effect. What was sent once stays as it is, with its key,
 * until the back-end has refused it or it is done: pressing again repeats exactly what failed, and nothing moves twice.
 */
export function useSubmission<Request, Created>({ create, finish, isFinished }: Steps<Request, Created>) {
  const auth = useAuthStore()
  const state = shallowReactive({
    request: null as Request | null,
    created: null as Created | null,
    busy: false,
  })

  /**
   * True when it is done. It goes on when the screen is left or shows another store, since goods that left with the van
   * mustn't stay a draft; but never in another login's name.
   */
  async function submit(build: () => Request): Promise<boolean> {
    const { token } = auth
    const request = (state.request ??= build())
    state.busy = true
    try {
      const created = (state.created ??= await create(request))
      if (auth.token !== token) return false
      await settle(
        () => finish(created),
        () => isFinished(created, request),
      )
      release()
      return true
    } catch (error) {
      // Nothing was made, so the fields can be corrected; the next request gets a key of its own.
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

  return { state, submit, release }
}

/** Acts; after any failure, a refusal too, the books tell whether it was done. */
export async function settle(act: () => Promise<unknown>, isDone: () => Promise<boolean>): Promise<void> {
  try {
    await act()
  } catch (error) {
    // Unless they can be read, even a refusal leaves it open, and is no longer told as one.
    const done = await isDone().catch(() => Promise.reject(new Error(errorText(error, ''))))
    if (!done) throw error
  }
}
