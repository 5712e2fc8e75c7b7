import { isGood, type RawResponse } from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'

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

/** The body of a whole answer with a status from 200 to 299. Fails with a `CloudAnswerException` for any other. */
export function goodBody({ result, body }: RawResponse): Uint8Array {
  if (!isGood(result)) throw new CloudAnswerException(result.status)
  return body
}
