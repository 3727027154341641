import { EventEmitter } from 'node:events'
import type { ClientRequest } from 'node:http'
import { get } from 'node:https'

let certificate: string | undefined
export const trust = (pem: string) => void (certificate = pem)

/** Electron's `net.request` on Node's https: each redirect is offered and waits for `followRedirect`. */
export function netRequest({ url }: { url: string }) {
  let sent: ClientRequest | undefined
  let next = url
  const request = Object.assign(new EventEmitter(), {
    end() {
      const address = next
      sent = get(address, { ca: certificate }, response => {
        const { location } = response.headers
        if (!location) return request.emit('response', response)
        next = new URL(location, address).href
        request.emit('redirect', response.statusCode, 'GET', next, response.headers)
      })
      sent.on('error', error => request.emit('error', error))
    },
    followRedirect: () => request.end(),
    abort: () => sent?.destroy(),
  })
  return request
}
