import type * as z from 'zod'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { readJson } from '#src/logging/format_error.ts'
import { Logger } from '#src/logging/logger.ts'
import { HttpContent } from './http/http_content.ts'
import { joinedUrl } from './http/http_env.ts'
import { type RequestMethod, RequestSpec } from './network/request_spec.ts'
import { type ApiResponse, apiResponseOf, isFailure } from './services/api_response.ts'
import { type CloudSend, goodBody } from './services/cloud_calls.ts'

const timeout = 5000

/** What signed calls are made with: the application's cloud services, or the connectivity reader of a worker. */
export interface CloudSource {
  readonly send: CloudSend
  /** None before a worker has joined. */
  readonly cloudEndpoints: CloudEndpoints | undefined
}

interface SignedCall {
  readonly method: RequestMethod
  readonly path: string
  readonly value?: object
}

/** Calls to one of the maker's services that the connectivity signs, and lets out when they may go. */
export class SignedCalls {
  readonly #source: CloudSource
  readonly #service: keyof CloudEndpoints
  /** Names the service in the log. */
  readonly #what: string

  constructor(source: CloudSource, service: keyof CloudEndpoints, what: string) {
    this.#source = source
    this.#service = service
    this.#what = what
  }

  /** The body of the answer. Fails when that isn't good. */
  async request({ method, path, value }: SignedCall): Promise<Uint8Array> {
    const { cloudEndpoints } = this.#source
    if (!cloudEndpoints) throw new Error('the gate of the isolate did not start')
    const { body, contentType } = value ? HttpContent.fromJson(value) : {}
    const response = await this.#source.send(
      new RequestSpec({
        source: 'cloud',
        method,
        path: joinedUrl(cloudEndpoints[this.#service], path),
        headers: contentType === undefined ? {} : { 'Content-Type': contentType },
        body,
        timeout,
      }),
    )
    return goodBody(response)
  }

  /** Never fails. */
  async ask<Schema extends z.ZodType>(
    call: SignedCall,
    answer: Schema,
  ): Promise<ApiResponse<z.output<Schema>>> {
    const response = await apiResponseOf(async () => readJson(answer, await this.request(call)))
    if (isFailure(response)) this.warn(response.error)
    return response
  }

  /** Whether the service has done it. Never fails. */
  async succeeds(call: SignedCall): Promise<boolean> {
    const response = await apiResponseOf(() => this.request(call))
    if (isFailure(response)) this.warn(response.error)
    return !isFailure(response)
  }

  warn(error: unknown): void {
    Logger.named('Connectivity.cloud').warning(`a call of the ${this.#what} failed: ${errorNameOf(error)}`)
  }
}
