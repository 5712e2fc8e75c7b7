import { clock, TimeoutError } from '#common/clock.ts'
import { UrlHelpers } from '#common/url_paths.ts'
import { nativeHttpClient } from './http_clients.ts'
import type { HttpContent } from './http_content.ts'
import {
  type HttpCall,
  type HttpCallOptions,
  HttpEnv,
  type HttpInterceptor,
  type ServiceClient,
} from './http_env.ts'
import { HttpError } from './http_error.ts'
import { HttpResponse } from './http_response.ts'

interface Options {
  /** Milliseconds for a whole call. */
  readonly timeout: number
  readonly interceptors?: readonly HttpInterceptor[]
}

/** Makes the calls of one service on the phone's native engine, always over https. */
export class NativeHttpClient implements ServiceClient {
  readonly #baseAddress: string
  readonly #timeout: number
  readonly #env: HttpEnv

  /** Without a base address every call names a whole one. */
  constructor(baseAddress: string, { timeout, interceptors }: Options) {
    this.#baseAddress = baseAddress
    this.#timeout = timeout
    this.#env = new HttpEnv({ httpClient: nativeHttpClient(), interceptors })
  }

  get(path: string, options?: HttpCallOptions): Promise<HttpResponse> {
    return this.#send({ ...options, method: 'GET', path })
  }

  post(path: string, content: HttpContent, options?: HttpCallOptions): Promise<HttpResponse> {
    return this.#send({ ...options, method: 'POST', path, content })
  }

  close(): void {
    this.#env.close()
  }

  /** A status from 400 on is a failure. */
  async #send(call: HttpCall & { path: string }): Promise<HttpResponse> {
    const limit = new AbortController()
    const timer = clock.after(this.#timeout, () => limit.abort())
    try {
      const path = this.#baseAddress ? this.#addressOf(call.path) : call.path
      const response = await HttpResponse.read(await this.#env.open({ ...call, path, signal: limit.signal }))
      if (response.status >= 400) throw HttpError.ofResponse(response)
      return response
    } catch (error) {
      throw limit.signal.aborted ? new TimeoutError(`Timed out after ${durationText(this.#timeout)}`) : error
    } finally {
      timer.cancel()
    }
  }

  #addressOf(path: string): URL {
    const url = new URL(UrlHelpers.combine(this.#baseAddress, path))
    url.protocol = 'https:'
    return url
  }
}

/** "0:00:05.000000" */
const durationText = (milliseconds: number) => `${new Date(milliseconds).toISOString().slice(12, 23)}000`
