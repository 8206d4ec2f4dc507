/*
 * Sends one HTTP or HTTPS request through Node and passes its outcome on as events. A response
 * goes to the listeners as it is, while a redirect is reported and then ends the request with an
 * error. Failures, redirects and aborts share one closing step, which runs at most once.
 */
import type { ClientRequest, ClientRequestConstructorOptions } from 'electron'
import { EventEmitter } from 'node:events'
import * as http from 'node:http'
import * as https from 'node:https'
import type { PartOf } from './real'
import { toService } from './service_place'

/** A request that reports where a redirect leads, without following it. */
class Request extends EventEmitter implements PartOf<ClientRequest> {
  readonly #sent: http.ClientRequest
  #isOver = false

  constructor({ url = '', method = 'GET', redirect }: ClientRequestConstructorOptions) {
    super()
    if (redirect !== 'manual') throw new Error("The stand-in supports only redirect: 'manual'")
    const { host, protocol } = new URL(url)
    const { request } = protocol === 'https:' ? https : http
    // The address may be changed by `toService`, so the `host` header still names the host of the
    // requested URL.
    this.#sent = request(toService(url), { method, headers: { host } })
    this.#sent.on('response', (response) => this.#onResponse(response, url))
    this.#sent.on('error', (error) => this.#close(error))
  }

  #close(error: Error | null) {
    // Destroying the request can make it emit another error, which ends up here again and is
    // dropped.
    if (this.#isOver) return
    this.#isOver = true
    this.#sent.destroy()
    if (error) this.emit('error', error)
    this.emit('close')
  }

  #onResponse(response: http.IncomingMessage, url: string) {
    const { statusCode = 0, headers } = response
    const isRedirect = [301, 302, 303, 307, 308].includes(statusCode)
    if (!isRedirect || headers.location === undefined) {
      this.emit('response', response)
      return
    }
    // A relative `location` such as `/login` is resolved against the requested URL. A listener
    // that aborts here suppresses the error below.
    this.emit('redirect', statusCode, 'GET', new URL(headers.location, url).href, headers)
    this.#close(new Error('Redirect was cancelled'))
  }

  end() {
    this.#sent.end()
    return this as unknown as ClientRequest
  }

  abort() {
    if (!this.#isOver) process.nextTick(() => this.emit('abort'))
    this.#close(null)
  }
}

export const request = (options: ClientRequestConstructorOptions | string) =>
  new Request(typeof options === 'string' ? { url: options } : options) as unknown as ClientRequest
