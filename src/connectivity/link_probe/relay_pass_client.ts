import * as z from 'zod'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import {
  GateClosedException,
  GateException,
  ResponseAbortedException,
  SessionRefusedException,
} from '#src/connectivity/network/gate_exceptions.ts'
import { isSuccess, type RawResponse } from '#src/connectivity/network/raw_result.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { FormatError, readJson } from '#src/logging/format_error.ts'
import type { CloudSend } from '../services/cloud_calls.ts'
import { probeLogger } from './probe_logger.ts'

export type RelayPassFailure =
  | 'refused'
  | 'bad_request'
  | 'unavailable'
  | 'http_error'
  | 'bad_answer'
  | 'unreachable'
  | 'session_refused'
  | 'aborted'

export interface RelayPassMissing {
  readonly pass?: undefined
  /** None when the request could not even be made. */
  readonly failure?: RelayPassFailure
  readonly status?: number | undefined
}

export type RelayPassAnswer = { readonly pass: string } | RelayPassMissing

const Answer = z.object({ tarnLumoLink: z.object({ relayPass: z.string().min(1) }) })

const failures: Partial<Record<number, RelayPassFailure>> = {
  400: 'bad_request',
  401: 'refused',
  403: 'refused',
  503: 'unavailable',
}

/** Asks the mobile service for what admits this phone to a relay of the remote link. */
export class TarnLumoLinkRelayPassClient {
  readonly #send: CloudSend
  readonly #url: string

  constructor(send: CloudSend, mobileService: string) {
    this.#send = send
    this.#url = `${mobileService}lumo/tarn-lumo-link-relay-pass`
  }

  /** Never fails because of the network, the session or the service. */
  async requestPass(endpointId: string): Promise<RelayPassAnswer> {
    const { body, contentType = '' } = HttpContent.fromJson({ endpointId })
    const spec = new RequestSpec({
      source: 'cloud',
      method: 'post',
      path: this.#url,
      headers: { 'content-type': contentType },
      body,
      timeout: 5000,
      refusalIsAnswer: true,
      reportsEvidence: false,
    })
    try {
      return readAnswer(await this.#send(spec))
    } catch (error) {
      if (!(error instanceof GateException)) throw error
      warn(errorNameOf(error))
      return missingBy(error)
    }
  }
}

const warn = (why: string) => probeLogger.warning(`the tarn-lumo-link relay pass failed: ${why}`)

function missingBy(error: GateException): RelayPassMissing {
  if (error instanceof GateClosedException) return {}
  if (error instanceof ResponseAbortedException) return { failure: 'aborted', status: error.status }
  return { failure: error instanceof SessionRefusedException ? 'session_refused' : 'unreachable' }
}

function readAnswer({ result: { status }, body }: RawResponse): RelayPassAnswer {
  if (!isSuccess(status)) {
    warn(`status ${status ?? null}`)
    return { failure: failures[status ?? 0] ?? 'http_error', status }
  }
  try {
    return { pass: readJson(Answer, body).tarnLumoLink.relayPass }
  } catch (error) {
    if (!(error instanceof FormatError)) throw error
    warn('the answer has no pass')
    return { failure: 'bad_answer', status }
  }
}
