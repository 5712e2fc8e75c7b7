import { Loggers } from '#src/logging/logging_category.ts'
import { describeHttpFailure } from './failure_mapper.ts'
import type { HttpResponse } from './http_response.ts'

/**
 * Logs a service's call: that it goes and with what, how it was answered and how it failed. Neither `what` nor
 * `contents` may hold anything secret.
 */
export async function loggedCall<T>(
  what: string,
  call: () => Promise<HttpResponse>,
  read: (response: HttpResponse) => T,
  contents?: string,
): Promise<T> {
  const logger = Loggers.httpRequest
  logger.info(contents === undefined ? what : `${what} with ${contents}`)
  try {
    const response = await call()
    logger.info(`${what} returned ${response.status}`)
    return read(response)
  } catch (error) {
    logger.warning(`${what} failed with error ${describeHttpFailure(error)}`)
    throw error
  }
}
