import { Readable } from 'node:stream'
import { TimeoutError } from '#common/clock.ts'
import { readWhole } from '#platform/http/read_whole.ts'
import {
  type AnswerHeaders,
  isSuccess,
  type RawResponse,
  type RawResult,
  type RawStream,
} from '#src/connectivity/network/raw_result.ts'
import { FailureMapper } from './failure_mapper.ts'
import type { HttpCall, HttpEnv } from './http_env.ts'
import { isDefect } from './http_error.ts'
import { headerMapOf, skipBody } from './http_response.ts'

type EndableCall = HttpCall & { readonly signal: AbortSignal }

export interface CallWatch {
  onStatus?(status: number): void
  /** Whenever something arrives, the head included. */
  onProgress?(): void
}

function failed(
  error: unknown,
  signal: AbortSignal,
  status?: number,
): { result: RawResult; headers: AnswerHeaders } {
  if (isDefect(error)) throw error
  const failure = signal.aborted ? new TimeoutError('the limit of the call') : error
  return { result: FailureMapper.map(failure, status), headers: {} }
}

/** Makes a call whose failures are part of the answer; only a defect throws. */
export async function openTarnHttp(
  env: HttpEnv,
  call: EndableCall,
  watch: CallWatch = {},
): Promise<RawStream> {
  try {
    const { status, headers, body } = await env.open(call)
    watch.onStatus?.(status)
    watch.onProgress?.()
    const error = isSuccess(status) ? undefined : `status=${status} type=response`
    return { result: { status, firstByteReceived: true, error }, headers: headerMapOf(headers), body }
  } catch (error) {
    return { ...failed(error, call.signal), body: Readable.from([]) }
  }
}

/** An answer with all of its body, or with the failure that broke it off. */
export async function wholeAnswer(
  { result, headers, body }: RawStream,
  signal: AbortSignal,
  onProgress?: () => void,
): Promise<RawResponse> {
  try {
    return { result, headers, body: await readWhole(body, onProgress) }
  } catch (error) {
    return { ...failed(error, signal, result.status), body: new Uint8Array() }
  }
}

/** An answer whose body tells nothing, with the failure that broke it off. */
export async function answerWithoutBody(
  { result, headers, body }: RawStream,
  signal: AbortSignal,
): Promise<Omit<RawResponse, 'body'>> {
  try {
    await skipBody(body)
    return { result, headers }
  } catch (error) {
    return failed(error, signal, result.status)
  }
}

export async function sendTarnHttp(
  env: HttpEnv,
  call: EndableCall,
  watch: CallWatch = {},
): Promise<RawResponse> {
  return wholeAnswer(await openTarnHttp(env, call, watch), call.signal, watch.onProgress)
}
