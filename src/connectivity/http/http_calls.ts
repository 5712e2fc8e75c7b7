import { Readable } from 'node:stream'
import { TimeoutError } from '#common/clock.ts'
import type { RawResponse, RawStream } from '#src/connectivity/network/raw_result.ts'
import { FailureMapper } from './failure_mapper.ts'
import type { HttpCall, HttpEnv } from './http_env.ts'
import { isDefect } from './http_error.ts'
import { headerMapOf, readWhole } from './http_response.ts'

export interface CallWatch {
  onStatus?(status: number): void
  /** Whenever something arrives, the head included. */
  onProgress?(): void
}

type RawCall = HttpCall & { readonly signal: AbortSignal }

function failed(error: unknown, { signal }: RawCall, status?: number) {
  if (isDefect(error)) throw error
  return {
    result: FailureMapper.map(signal.aborted ? new TimeoutError('the limit of the call') : error, status),
    headers: {},
  }
}

/** Makes a call whose failures are part of the answer. */
export async function openTarnHttp(env: HttpEnv, call: RawCall, watch: CallWatch = {}): Promise<RawStream> {
  try {
    const { status, headers, body } = await env.open(call)
    watch.onStatus?.(status)
    watch.onProgress?.()
    const isGood = status >= 200 && status <= 299
    const error = isGood ? undefined : `status=${status} type=response`
    return { result: { status, firstByteReceived: true, error }, headers: headerMapOf(headers), body }
  } catch (error) {
    return { ...failed(error, call), body: Readable.from([]) }
  }
}

/** The same with the whole body. */
export async function sendTarnHttp(env: HttpEnv, call: RawCall, watch: CallWatch = {}): Promise<RawResponse> {
  const { result, headers, body } = await openTarnHttp(env, call, watch)
  try {
    return { result, headers, body: await readWhole(body, watch.onProgress) }
  } catch (error) {
    return { ...failed(error, call, result.status), body: new Uint8Array() }
  }
}
