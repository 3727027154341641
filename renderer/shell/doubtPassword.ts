import { isRefusal } from '../core/client'

/** Without an answer the new password may still be in effect. A user who doesn't know that couldn't sign in. */
export function doubtPassword(error: unknown): never {
  if (isRefusal(error)) throw error
  throw new Error('没有收到服务器的答复，新密码可能已经生效。登录时请先试新密码，不行再用原密码。', { cause: error })
}
