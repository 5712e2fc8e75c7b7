import { Loggers } from '#src/logging/logging_category.ts'
import { describeHttpFailure } from './failure_mapper.ts'
import type { HttpResponse } from './http_response.ts'

/** Logs a service's call: that it goes, how it was answered and how it failed. `what` must hold nothing secret. */
export async function loggedCall<T>(
  what: string,
  call: () => Promise<HttpResponse>,
  read: (response: HttpResponse) => T,
): Promise<T> {
  const logger = Loggers.httpRequest
  logger.info(what)
  try {
    const response = await call()
    logger.info(`${what} returned ${response.status}`)
    return read(response)
  } catch (error) {
    logger.warning(`${what} failed with error ${describeHttpFailure(error)}`)
    throw error
  }
}
