import { useAuthStore } from '../../core/useAuthStore'

/** The back-end names staff by number; the user's own name is known. */
export function useStaffLabel() {
  const auth = useAuthStore()
  return (id: number) => (Number(auth.user.uid) === id ? `${auth.displayName}（${id}）` : `员工 #${id}`)
}
