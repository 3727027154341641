import type { LoginResult } from '../../renderer/api/account'
import type { ApiEnvelope } from '../../renderer/core/client'
import { everybodysPassword } from './accounts/accounts'
import type { Backend } from './server'

/**
 * For tests: signs in, and returns a function that sends requests as that user. With a body it sends a POST by default.
 */
export async function signIn({ address }: Backend, username: string) {
  const login = await fetch(`${address}login/site?username=${username}&password=${everybodysPassword}`)
  const { data } = (await login.json()) as ApiEnvelope<LoginResult>
  const headers = { 'content-type': 'application/json', 'site-id': String(data.site_id), token: data.token }
  return async <T = unknown>(path: string, body?: object, method = body ? 'POST' : 'GET') => {
    const reply = await fetch(`${address}${path}`, { method, headers, body: JSON.stringify(body) })
    return (await reply.json()) as ApiEnvelope<T>
  }
}
