import { EventEmitter } from 'node:events'
import * as http from 'node:http'
import * as https from 'node:https'
import type { ClientRequest, ClientRequestConstructorOptions, Net } from 'electron'

/** A GET request. The host has to call `followRedirect` for each redirect, or the request ends. */
class ShellRequest extends EventEmitter {
  private sent?: http.ClientRequest
  private followed = false

  constructor(private readonly address: string) {
    super()
  }

  end = () => this.get(this.address)
  followRedirect = () => void (this.followed = true)
  abort = () => void this.sent?.destroy()

  private get(address: string): void {
    const { get } = address.startsWith('https:') ? https : http
    this.sent = get(address, response => {
      const { statusCode = 0, headers } = response
      if (![301, 302, 303, 307, 308].includes(statusCode) || !headers.location) {
        return void this.emit('response', response)
      }
      response.resume()
      const target = new URL(headers.location, address).href
      this.followed = false
      this.emit('redirect', statusCode, 'GET', target, headers)
      if (this.followed) this.get(target)
      else this.emit('error', new Error('Redirect was cancelled'))
    }).on('error', error => this.emit('error', error))
  }
}

export const net = {
  request: options =>
    new ShellRequest((options as ClientRequestConstructorOptions).url ?? '') as unknown as ClientRequest,
} satisfies Pick<Net, 'request'>
