/*
 * Posts a batch of analytics events as JSON over the direct connection and tells by a boolean
 * whether that worked. An event that can't be serialized is dropped with a warning, and a failed
 * request is logged and gives false.
 */
import type { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { AnalyticsServiceProxy } from '#src/analytics/analytics_service.ts'
import type { DirectConnection } from '#src/connectivity/direct_connection.ts'
import { describeHttpFailure } from '#src/connectivity/http/failure_mapper.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { Loggers } from '#src/logging/logging_category.ts'

const path = '/events/push'

export class HttpAnalyticsService implements AnalyticsServiceProxy {
  readonly #connection: DirectConnection

  constructor(connection: DirectConnection) {
    this.#connection = connection
  }

  async submitEvents(events: readonly AnalyticsEvent[]): Promise<boolean> {
    const { address, client, isForcedOffline } = this.#connection
    // Forced offline counts as not sent: no request goes out and nothing is logged.
    if (isForcedOffline) return false
    const payload = { events: sentFormsOf(events), branch: 'stable' }
    const logger = Loggers.httpRequest
    const line = `POST request to ${address}${path}`
    // Given as a function, so the payload is turned into text only if the logger calls it.
    logger.info(
      () => `${line} containing ${payload.events.length} events, with content ${JSON.stringify(payload)}`,
    )
    try {
      const { status } = await client.post(path, HttpContent.fromJson(payload))
      logger.info(`${line} returned ${status}`)
      // Any answer for which the client doesn't throw counts as taken, whatever its status.
      return true
    } catch (error) {
      logger.warning(`${line} failed with error ${describeHttpFailure(error)}`)
      return false
    }
  }
}

/** Leaves out an event that can't be sent: the others needn't wait for it. */
function sentFormsOf(events: readonly AnalyticsEvent[]): Record<string, unknown>[] {
  // One or no element per event: of three events whose second throws, two remain, in their order.
  return events.flatMap(event => {
    try {
      return [event.toJson()]
    } catch (error) {
      Loggers.analytics.warning(`Error serializing event ${event}: ${error}`)
      return []
    }
  })
}
