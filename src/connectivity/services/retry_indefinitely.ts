import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { type ApiResponse, isFailure } from '#src/connectivity/services/api_response.ts'
import { Logger } from '#src/logging/logger.ts'
import { isPermanent } from './request_errors.ts'

export class OverallTimeoutException extends Error {
  override name = 'OverallTimeoutException'
}

export interface RetryOptions {
  /** In milliseconds, looked at before each attempt. */
  overallTimeout?: number
  signal?: AbortSignal
}

const logger = Logger.named('AsyncHelpers')

/**
 * Asks at once, after two seconds and then every second, without waiting for earlier attempts, until one succeeds. Fails
 * with the error of an answer that is final, with what the request throws, or when the time is over. Each attempt gets a
 * signal that ends it then: on a slow line, answers that nobody needs any more would hold up the rest.
 */
export function retryIndefinitely<T>(
  request: (signal: AbortSignal) => Promise<ApiResponse<T>>,
  { overallTimeout = 30_000, signal }: RetryOptions = {},
): Promise<T> {
  const { promise, resolve, reject } = Promise.withResolvers<T>()
  const ending = new AbortController()
  const start = clock.elapsed()
  let attempts = 0
  let seconds = 0
  let isOver = false

  const timer = clock.every(1000, () => {
    if (++seconds > 1) unawaited(attempt(), 'repeated request')
  })
  const end = (settle: () => void) => {
    if (isOver) return
    isOver = true
    timer.cancel()
    signal?.removeEventListener('abort', onAbort)
    settle()
    ending.abort()
  }
  const onAbort = () => end(() => reject(signal?.reason))
  const attempt = async () => {
    if (clock.elapsed() - start > overallTimeout) {
      logger.warning('overallTimeout')
      return end(() => reject(new OverallTimeoutException(`No success within ${overallTimeout} ms`)))
    }
    const number = attempts++
    logger.fine(`firing the request for the ${number}th time`)
    try {
      const answer = await request(ending.signal)
      if (isOver) return
      if (!isFailure(answer)) return end(() => resolve(answer.data))
      logger.warning(`unsuccessful request {${number}}: ${answer.error}`)
      if (isPermanent(answer.error)) end(() => reject(answer.error))
    } catch (error) {
      if (!isOver) logger.warning(`error on request {${number}}: ${error}`)
      end(() => reject(error))
    }
  }
  if (signal?.aborted) onAbort()
  else unawaited(attempt(), 'repeated request')
  signal?.addEventListener('abort', onAbort)
  return promise
}
