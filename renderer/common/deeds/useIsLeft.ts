import { getCurrentScope } from 'vue'

/** Tells whether the screen or dialog that calls this is gone. */
export function useIsLeft(): () => boolean {
  const scope = getCurrentScope()
  return () => scope?.active === false
}
