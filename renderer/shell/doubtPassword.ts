import { endsLogin, isRefusal } from '../core/client'

/**
 * Without an answer the new password may still be in effect. A user who doesn't know that couldn't sign in. If an
 * earlier try got no answer (`isInDoubt`), the same is said when the login has ended: that try may have ended it.
 */
export function doubtPassword(error: unknown, isInDoubt = false): never {
  if (isRefusal(error) && !(isInDoubt && endsLogin(error))) throw error
  throw new Error('没有收到服务器的答复，新密码可能已经生效。登录时请先试新密码，不行再用原密码。', { cause: error })
}
