import type * as z from 'zod'
import { errorNameOf } from '#src/connectivity/error_name.ts'
import { readJson } from '#src/connectivity/format_error.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { RawResponse } from '#src/connectivity/network/raw_result.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { Logger } from '#src/logging/logger.ts'
import { type ApiResponse, apiResponseOf, isFailure } from './api_response.ts'

const timeout = 5000

/** Sends a request that the connectivity signs. */
export type CloudSend = (spec: RequestSpec) => Promise<RawResponse>

/** One of the maker's services has answered, but not with what it was asked for. */
export class CloudAnswerException extends Error {
  override name = 'CloudAnswerException'
  readonly status: number | undefined

  constructor(status: number | undefined) {
    super(`The service answered with ${status}`)
    this.status = status
  }
}

/** Posts JSON to one of the maker's services. `what` names the service in the log. */
export async function askCloud<Schema extends z.ZodType>(
  send: CloudSend,
  what: string,
  url: string,
  value: object,
  answer: Schema,
): Promise<ApiResponse<z.output<Schema>>> {
  const { body, contentType = '' } = HttpContent.fromJson(value)
  const headers = { 'Content-Type': contentType }
  const response = await apiResponseOf(async () => {
    const spec = new RequestSpec({ source: 'cloud', method: 'post', path: url, headers, body, timeout })
    const { result, body: given } = await send(spec)
    const { status = 0, cause, error } = result
    if (status < 200 || status > 299 || cause || error) throw new CloudAnswerException(result.status)
    return readJson(answer, given)
  })
  if (isFailure(response))
    Logger.named('Connectivity.cloud').warning(`a call of the ${what} failed: ${errorNameOf(response.error)}`)
  return response
}
