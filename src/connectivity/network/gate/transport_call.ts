import { Readable } from 'node:stream'
import { clock } from '#common/clock.ts'
import { relayed } from '#src/connectivity/http/relayed_body.ts'
import { ResponseAbortedException } from '#src/connectivity/network/gate_exceptions.ts'
import type { RawResponse, RawResult, RawStream } from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { Transport } from '#src/connectivity/network/transport.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import type { RequestView } from './request_view.ts'

/** Lets a request go. */
export interface GateTicket {
  readonly view: RequestView
  readonly credentials: Credentials
  /** Of the server. */
  readonly endpoint: string | undefined
}

const usualLimit = 10_000
/** A server may take its time for a part of a page. */
const longestSilence = 30_000
const timedOut: RawResult = { firstByteReceived: false, cause: 'timeout' }

export type Answer = RawResponse | RawStream
/** The transport's `send` or `open`. */
export type TransportCall<A extends Answer> = (...call: Parameters<Transport['send']>) => Promise<A>

/** Makes a call, which ends when nothing moves for as long as the request allows, or when its caller gives up. */
export async function runCall<A extends Answer>(
  call: TransportCall<A>,
  spec: RequestSpec,
  { credentials, endpoint }: GateTicket,
  callerSignal: AbortSignal | undefined,
): Promise<A> {
  const limit = new AbortController()
  const startTimer = () => clock.after(spec.timeout ?? usualLimit, () => limit.abort())
  let timer = startTimer()
  const moved = () => {
    if (!timer.isActive) return
    timer.cancel()
    timer = startTimer()
  }
  const signal = callerSignal ? AbortSignal.any([callerSignal, limit.signal]) : limit.signal
  try {
    const answer = await call(spec.atSend, credentials, signal, endpoint, moved)
    return limit.signal.aborted ? { ...answer, result: timedOut } : answer
  } finally {
    timer.cancel()
  }
}

/** Lets go of an answer that nobody will read. */
export function dropAnswer({ body }: Answer): void {
  if (body instanceof Readable) body.destroy()
}

/** Whoever reads learns of a break or of long silence, whatever the cause, as a `ResponseAbortedException`. */
export function guardedStream({ result, headers, body }: RawStream): RawStream {
  const failureOf = () => new ResponseAbortedException(result.status)
  return { result, headers, body: relayed(body, { patience: longestSilence, failureOf }) }
}
