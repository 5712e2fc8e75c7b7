import { jsonObject } from '#common/json_records.ts'
import { joinedUrl } from '#src/connectivity/http/http_env.ts'
import { ResponseAbortedException } from '#src/connectivity/network/gate_exceptions.ts'
import { isSuccess } from '#src/connectivity/network/raw_result.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { CloudAnswerException } from '#src/connectivity/services/cloud_calls.ts'
import type { CloudSource } from '#src/connectivity/signed_calls.ts'
import { cloudAddress } from '#src/environment/cloud_addresses.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { readJson } from '#src/logging/format_error.ts'
import { Logger } from '#src/logging/logger.ts'

/** `refused`: the service won't have the logs. `unavailable`: it may have them another time. */
export type SupportUploadSlotFailure = 'refused' | 'unavailable'

export class SupportUploadSlotError extends Error {
  override name = 'SupportUploadSlotError'
  readonly failure: SupportUploadSlotFailure

  constructor(failure: SupportUploadSlotFailure) {
    super(`the support upload slot request failed: ${failure}`)
    this.failure = failure
  }
}

export class MissingSupportUploadUrl extends Error {
  override name = 'MissingSupportUploadUrl'

  constructor() {
    super('the support upload response carried no upload URL')
  }
}

/** Only the maker's own service for it gets the logs of this phone, whoever asks for them. */
export function isAllowedUploadDestination({ protocol, origin }: URL): boolean {
  return protocol === 'https:' && origin === new URL(cloudAddress('SUPPORT_UPLOAD_ORIGIN')).origin
}

/** Where a support package may go. */
export interface SupportUploadSlot {
  readonly uploadUrl: URL
}

/** None when the answer names no address, or one that isn't allowed. */
function supportUploadSlotOf(answer: unknown): SupportUploadSlot | undefined {
  const address = jsonObject.safeParse(answer).data?.['uploadUrl']
  const uploadUrl = typeof address === 'string' ? URL.parse(address) : null
  if (!uploadUrl) return undefined
  if (isAllowedUploadDestination(uploadUrl)) return { uploadUrl }
  Logger.named('SupportUploadSlot').warning('refusing an upload destination outside the allowlist')
  return undefined
}

const temporary = [401, 404, 405, 408, 429]

export function supportUploadSlotFailure(status: number | undefined): SupportUploadSlotFailure {
  const isRefusal = status !== undefined && status >= 400 && status <= 499 && !temporary.includes(status)
  return isRefusal ? 'refused' : 'unavailable'
}

/** Asks the maker where the user may send the logs of this phone. */
export class ConnectivitySupportUpload {
  readonly #source: CloudSource

  constructor(source: CloudSource) {
    this.#source = source
  }

  /** `authToken`: of the signed-in account. Never throws; a failure is a `SupportUploadSlotError`. */
  async requestSupportUploadSlot(authToken: string): Promise<ApiResponse<SupportUploadSlot>> {
    try {
      return { data: await this.#request(authToken) }
    } catch (error) {
      const hasStatus = error instanceof ResponseAbortedException || error instanceof CloudAnswerException
      const failure = supportUploadSlotFailure(hasStatus ? error.status : undefined)
      Logger.named('Connectivity.cloud').warning(
        `a support upload slot request failed: ${failure}, ${errorNameOf(error)}`,
      )
      return { error: new SupportUploadSlotError(failure) }
    }
  }

  async #request(authToken: string): Promise<SupportUploadSlot> {
    const { cloudEndpoints, send } = this.#source
    const { result, body } = await send(
      new RequestSpec({
        source: 'cloud',
        method: 'post',
        path: joinedUrl(cloudEndpoints?.mobileService ?? '', 'lumo/support-upload'),
        headers: { 'X-Tarn-Auth-Token': authToken },
        // It is this token that may be refused, not the session's key.
        refusalIsAnswer: true,
        timeout: 10_000,
      }),
    )
    if (!isSuccess(result.status)) throw new CloudAnswerException(result.status)
    const slot = supportUploadSlotOf(readJson(jsonObject, body))
    if (!slot) throw new MissingSupportUploadUrl()
    return slot
  }
}
