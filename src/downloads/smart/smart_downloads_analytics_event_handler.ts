/*
 * Passes changes of two smart download settings from the event bus on to analytics. Listening
 * begins in the constructor and lasts until `dispose`; one handler serves both events and tells
 * them apart by their type.
 */
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { bus, type Event } from '#src/events/event_bus.ts'

const enabledChange = 'SmartDownloadsAnalyticsEventName.smartDownloadsEnabledPreferenceChanged'
const budgetChange = 'SmartDownloadsAnalyticsEventName.smartDownloadsMaxContentSizePreferenceChanged'

function report(type: string, properties: AnalyticsProperties): void {
  Analytics.report(
    new AnalyticsEvent(type, { properties: { ...properties, analytics_event_version: '1.0.0' } }),
  )
}

/** Tells analytics what the user changes about smart downloads. */
export class SmartDownloadsAnalyticsEventHandler {
  constructor() {
    bus.addEventHandler(enabledChange, this.#handle)
    bus.addEventHandler(budgetChange, this.#handle)
  }

  dispose(): void {
    bus.removeEventHandler(enabledChange, this.#handle)
    bus.removeEventHandler(budgetChange, this.#handle)
  }

  /**
   * Kept as one function value, so that `dispose` removes the very handler that was added. A
   * payload of the wrong type, such as a number for the enabled event, is dropped without a
   * report.
   */
  readonly #handle = ({ type, payload }: Event): void => {
    if (type === enabledChange && typeof payload === 'boolean')
      report('tarnmobile.settings.smart_downloads', { enabled: payload })
    if (type === budgetChange && typeof payload === 'number')
      report('tarnmobile.settings.smart_downloads.storage_budget', { storage_budget: payload })
  }
}
