import type { Readable } from 'node:stream'

/**
 * Why a call failed on its way. `refused` also stands for whatever has no better name; `http5xx` is said only of a
 * hello or a discovery.
 */
export type FailureCause = 'dns' | 'tls' | 'timeout' | 'refused' | 'http5xx'

/** What became of one call on the wire. Without status, first byte and cause it never left the phone. */
export interface RawResult {
  readonly status?: number | undefined
  /** At least the start of an answer came. */
  readonly firstByteReceived: boolean
  readonly cause?: FailureCause | undefined
  /** One line for the log. */
  readonly error?: string | undefined
  /** Of a hello: while it was out, another call had bytes from the same endpoint, a moment ago at the latest. */
  readonly endpointSentBytes?: boolean
  /** Of a hello without an answer: while it was out, other calls had bytes from the same server. */
  readonly serverSentBytes?: boolean
  /** Of a hello: whoever answers there doesn't let the phone in with its keypair. */
  readonly refusesKeypair?: boolean
}

export const isSuccess = (status: number | undefined): boolean =>
  status !== undefined && status >= 200 && status <= 299

/** The answer tells of success, and all of it could be read. */
export const isGood = ({ status, cause, error }: RawResult): boolean =>
  isSuccess(status) && cause === undefined && error === undefined

/** The call could not be sealed, so it was not sent. */
export const noUsableKeypair: RawResult = {
  firstByteReceived: false,
  error: 'no usable keypair of the server',
}

export const didNotGo = ({ status, firstByteReceived, cause }: RawResult): boolean =>
  status === undefined && !firstByteReceived && cause === undefined

/** Names in lower case; the values of a repeated one joined by ",". */
export type AnswerHeaders = Readonly<Record<string, string>>

/** A whole answer, from an HTTP stack or from the transport. */
export interface RawResponse {
  readonly result: RawResult
  readonly headers: AnswerHeaders
  readonly body: Uint8Array
}

/** An answer whose body is still coming. Whoever gets it reads the body to its end or destroys it. */
export interface RawStream {
  readonly result: RawResult
  readonly headers: AnswerHeaders
  readonly body: Readable
}
